/*
 * Gathers possible browser files in order of preference and returns the first that may be
 * executed, or undefined; it doesn't try to start one.
 */
import { chromium } from '@playwright/test'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** Chromium from the setting `CHROMIUM_PATH`, the PATH or Playwright's own folder. */
export function findBrowser(): string | undefined {
  // Goes folder by folder: all names are tried in the first before the second gets its turn.
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
  return [process.env.CHROMIUM_PATH ?? '', ...onPath, chromium.executablePath()].find(isExecutable)
}

function isExecutable(file: string): boolean {
  if (!file) return false
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
