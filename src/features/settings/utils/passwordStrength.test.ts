/*
 * Pins one password per level reached; in 'passwört1' the ö counts as a special character, giving
 * three points.
 */
import { expect, test } from 'vitest'
import { measurePassword } from './passwordStrength'

test.each([
  ['', '0%', ''],
  ['abcdefghi', '20%', 'Very Weak'],
  ['Abcdefghi', '40%', 'Weak'],
  ['passwört1', '60%', 'Moderate'],
  ['Correct-horse-9', '100%', 'Very Strong'],
])('measures "%s"', (password, width, text) => {
  expect(measurePassword(password)).toMatchObject({ width, text })
})
