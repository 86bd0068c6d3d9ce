/*
 * Checks the avatar by decoding the image back to its letters, and the fallback picture for
 * missing names.
 */
import { expect, it } from 'vitest'
import { initialsAvatar } from './initialsAvatar'

/**
 * atob yields one character per byte, so the bytes are decoded as UTF-8 before the SVG is parsed.
 */
function lettersIn(image: string): string | null {
  const bytes = Uint8Array.from(atob(image.split(',')[1]!), (char) => char.charCodeAt(0))
  const svg = new TextDecoder().decode(bytes)
  return new DOMParser().parseFromString(svg, 'image/svg+xml').querySelector('text')!.textContent
}

it.each([
  ['ada', 'Lovelace', 'AL'],
  ['Жанна', '李', 'Ж李'],
  ['<b>', '&', '<&'],
  ['𝒳u', 'Li', '𝒳L'],
])('draws the initials of %s %s', (first_name, last_name, initials) => {
  expect(lettersIn(initialsAvatar({ first_name, last_name }))).toBe(initials)
})

it('shows the general picture while a name is missing', () => {
  expect(initialsAvatar({ first_name: 'Ada', last_name: '' })).toBe('/img/default-avatar.svg')
  expect(initialsAvatar(null)).toBe('/img/default-avatar.svg')
})
