/*
 * Walks through two account flows in a browser: replacing a forgotten password, and submitting
 * forms that have no service behind them. The reset flow depends on state the gateway keeps
 * between steps, since the address returned by signUp is the key under which the test later
 * fetches the reset token. The second test checks that a dismissed "not available" notice leaves
 * the typed text in the form.
 */
import { expect, test } from './test'

test('a forgotten password is replaced and signs the user in', async ({
  page,
  gateway,
  signUp,
}) => {
  const email = await signUp({ name: 'Ada' })
  await page.getByRole('button', { name: 'Ada', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()

  await page.getByRole('link', { name: 'Forgot Password?' }).click()
  // A browser's own e-mail check accepts a domain without a dot, so the refusal expected here has
  // to be the application's own message.
  await page.getByLabel('Email Address').fill('ada@example')
  await page.getByRole('button', { name: 'Send Reset Link' }).click()
  await expect(page.getByText('Please enter a valid email address')).toBeVisible()
  await page.getByLabel('Email Address').fill(email)
  await page.getByRole('button', { name: 'Send Reset Link' }).click()
  await expect(page.getByText('Password reset link has been sent')).toBeVisible()

  const choosePassword = async (token: string, password: string) => {
    await page.goto(`/reset-password?token=${token}`)
    // The match is exact because "New Password" is also part of the label "Confirm New Password",
    // and a locator that finds two fields makes fill fail.
    await page.getByLabel('New Password', { exact: true }).fill(password)
    await page.getByLabel('Confirm New Password').fill(password)
    await page.getByRole('button', { name: 'Reset Password' }).click()
  }
  // This token does not come from the gateway, so the reset must be refused even though both
  // passwords agree.
  await choosePassword('spent', 'a new password')
  await expect(page.getByText('invalid or has expired')).toBeVisible()
  await choosePassword(gateway.lastResetToken(email)!, 'a new password')
  await expect(page.getByText('Password has been reset successfully!')).toBeVisible()

  // Waiting for the login page matters: the reset form also has fields whose labels contain
  // "Password", and filling too early could hit those.
  await expect(page).toHaveURL(/\/login$/)
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password').fill('a new password')
  await page.getByRole('button', { name: 'Login' }).click()
  await expect(page.getByRole('button', { name: 'Ada', exact: true })).toBeVisible()
})

test('forms without a service behind them say so and keep what was typed', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.goto('/profile')
  await page.getByLabel('Current Password').fill('old password')
  await page.getByLabel('New Password', { exact: true }).fill('new password')
  await page.getByLabel('Confirm New Password').fill('new password')
  await page.getByRole('button', { name: 'Update Password' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('not available here')
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await expect(page.getByLabel('Current Password')).toHaveValue('old password')

  await page.goto('/support')
  await page.getByLabel('Subject').fill('Help')
  await page.getByLabel('Message').fill('My chart is empty')
  await page.getByRole('button', { name: 'Submit Ticket' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('not available here')
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await expect(page.getByLabel('Message')).toHaveValue('My chart is empty')
})
