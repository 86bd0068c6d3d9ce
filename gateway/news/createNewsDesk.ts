/*
 * Produces a news feed that is calculated on request and never stored. Time is cut into half-hour
 * slots counted from the epoch, and each slot holds exactly one article, which follows from the
 * seed, the slot number and the market's prices. Even slots describe how a leading pair has moved,
 * odd ones take a text from the fixed stock. A request walks back from the current slot until it
 * has enough articles, so asking again later gives the same articles with newer ones in front.
 */
import type { Market } from '../market/createMarket'
import { INSTRUMENTS } from '../market/instruments'
import { hash } from '../market/random'
import { STORIES, type Story } from './stories'

export interface Article extends Story {
  /**
   * Moment of publication, in milliseconds since the epoch.
   */
  time: number
}

const SLOT_MS = 30 * 60_000
/**
 * The instruments list puts the seven majors first, so this takes exactly those. Another order or
 * number of majors there changes which pairs get articles.
 */
const LEADING_PAIRS = INSTRUMENTS.slice(0, 7)
const HOURS_LOOKED_BACK = 6

/**
 * Hours are UTC: 0 to 6 count as Asian, 7 to 12 as London and 13 to 23 as New York.
 */
const sessionAt = (time: number) => {
  const hour = new Date(time).getUTCHours()
  if (hour < 7) return 'Asian'
  return hour < 13 ? 'London' : 'New York'
}

/** Writes an article every half-hour or so, in turn on the market's own moves and on the world. */
export function createNewsDesk(seed: number, market: Market) {
  function articleOf(slot: number): Article {
    // The word 'news' keeps these numbers apart from the ones the market derives from the same
    // seed.
    const key = hash(seed, 'news', slot)
    // The hash is never negative, so the offset runs from 0 to just under 30 minutes and the
    // article stays inside its slot. Neighbouring articles can therefore be moments or almost an
    // hour apart, but never out of order.
    const time = slot * SLOT_MS + (key % SLOT_MS)
    return { time, ...(slot % 2 === 0 ? moveStory(slot, time) : worldStory(slot)) }
  }

  /** Each story comes once before the first is told again. */
  const worldStory = (slot: number) => STORIES[((slot >> 1) * 7 + seed) % STORIES.length]!

  // Tells how one pair has moved over its last six hourly bars. Halving the slot number gives each
  // even slot the next pair, one an hour, so a pair returns after seven hours. The time must lie
  // within the market's history, so that there is a bar to read.
  function moveStory(slot: number, time: number): Story {
    const { code, pip } = LEADING_PAIRS[(slot >> 1) % LEADING_PAIRS.length]!
    const pair = code.replace('_', '/')
    // Asks for the bars as they stood at the article's own time, not at the reader's. Otherwise
    // the text would change while the last hour is still forming. At 13:47 the six bars run from
    // 08:00 to the unfinished one of 13:00.
    const hours = market.candles(code, 'H1', HOURS_LOOKED_BACK, time)
    const [first, last] = [hours[0]!, hours.at(-1)!]
    // Text shows whole pips, one decimal fewer than the market's prices carry: 2 for yen pairs, 4
    // for the others.
    const digits = pip === 0.01 ? 2 : 4
    const price = last.close.toFixed(digits)
    // Rounding also removes the small errors of decimal subtraction. From 1.10012 to 1.09892 gives
    // -12, told as "falls to" and "12 pips below"; anything from -7 to 7 counts as holding.
    const pips = Math.round((last.close - first.open) / pip)
    const high = Math.max(...hours.map((hour) => hour.high)).toFixed(digits)
    const low = Math.min(...hours.map((hour) => hour.low)).toFixed(digits)
    const [verb, change] =
      Math.abs(pips) < 8
        ? ['holds at', 'little changed from']
        : pips > 0
          ? ['rises to', `${pips} pips above`]
          : ['falls to', `${-pips} pips below`]
    return {
      title: `${pair} ${verb} ${price} in ${sessionAt(time)} trading`,
      description: `${pair} stood at ${price}, ${change} its level of six hours earlier. It moved between ${low} and ${high}.`,
      further: 'Turnover was in line with the usual pattern of the hour, according to brokers.',
    }
  }

  /** The newest `count` articles published by `now`, newest first. */
  return function latestArticles(count: number, now: number): Article[] {
    const articles: Article[] = []
    // The current slot's article may still lie ahead, in which case it is skipped. Those of
    // earlier slots are all in the past, so the loop takes at most one step more than `count`.
    for (let slot = Math.floor(now / SLOT_MS); articles.length < count; slot--) {
      const article = articleOf(slot)
      if (article.time <= now) articles.push(article)
    }
    return articles
  }
}
