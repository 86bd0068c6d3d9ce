import { spawnSync } from 'node:child_process'
import { findBrowser } from './findBrowser'

/** A browser that was only downloaded can lack the system's libraries. */
function findWorkingBrowser(): string | undefined {
  const browser = findBrowser()
  return browser && spawnSync(browser, ['--version']).status === 0 ? browser : undefined
}

/** Ways to get a browser for the tests, the least intrusive first. */
const installers = [
  ['npx playwright install chromium'],
  ...(process.getuid?.() === 0 ? [['apt-get update', 'apt-get install -y chromium']] : []),
]

for (const commands of installers) {
  if (findWorkingBrowser()) break
  for (const command of commands) {
    console.log(`No working Chromium yet: ${command}`)
    if (spawnSync(command, { shell: true, stdio: 'inherit' }).status !== 0) break
  }
}

const browser = findWorkingBrowser()
if (!browser) {
  console.error('The browser tests need Chromium. Install it, or set CHROMIUM_PATH to its file.')
  process.exit(1)
}
console.log(`Browser tests run in ${browser}`)
