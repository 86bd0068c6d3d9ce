/*
 * Compares a list of utility classes with the class selectors in two style sheets, read as plain
 * text, and fails with the names that have no rule. A class missing from the list isn't checked.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'

/**
 * Relative to this test, so the working directory doesn't matter.
 */
const sheet = (name: string) => readFileSync(join(import.meta.dirname, name), 'utf8')

const promised = `
  container text-center text-left text-right sm:text-left sm:text-center sm:text-right md:text-left
  md:text-center md:text-right md:flex-row md:flex-row-reverse md:w-1/2 md:py-20 md:py-28
  md:text-4xl md:text-5xl md:text-6xl md:text-xl md:gap-12 md:mb-20 md:space-y-28 lg:px-8
  text-shadow-glow backdrop-blur-sm backdrop-blur backdrop-blur-md backdrop-blur-lg
  backdrop-blur-xl transform hover:scale-105 hover:-translate-y-0.5 hover:scale-110 transition-all
  transition-transform duration-300 duration-500 ease-in-out ease-out opacity-0 opacity-20
  opacity-50 opacity-80 translate-y-10 z-0 z-10 z-20 mix-blend-soft-light pointer-events-none
  object-cover object-contain fill relative absolute inset-0 overflow-hidden overflow-x-hidden
  rounded-lg rounded-xl shadow-xl shadow-2xl border border-2 focus:outline-none focus:ring-2
  focus:ring-offset-2 active:scale-95 hover:brightness-110 hover:shadow-lg
  hover:shadow-forex-accent/50 hover:shadow-forex-accent-vibrant/30
  hover:shadow-forex-accent-vibrant/40 group-hover:scale-105 group-hover:scale-110
  group-hover:text-white group-hover:shadow-forex-accent-vibrant/30 delay-200 delay-500
  hero-pattern-bg subtle-noise-bg animate-fade-in-down animate-fade-in-up
  animate-scroll-reveal-fade-up animate-page-load-fade-in animate-animated-gradient
`

it('has a rule for every utility class, escaped so that templates can write the plain name', () => {
  // A backslash takes the next character along, so `.md\:w-1\/2:hover` gives `md\:w-1\/2` and ends
  // at the bare colon.
  const selectors = (sheet('animations.css') + sheet('utilities.css')).matchAll(
    /\.((?:\\.|[\w-])+)/g,
  )
  // Without backslashes, `md\:w-1\/2` becomes `md:w-1/2`, as a template writes it.
  const names = new Set([...selectors].map(([, name]) => name?.replaceAll('\\', '')))
  // Splitting leaves empty strings at both ends of the list, which are skipped.
  expect(promised.split(/\s+/).filter((name) => name && !names.has(name))).toEqual([])
})
