import type { StrategyRecord } from '@/core/types/strategies'
import { isReadyMade, strategyIdOf, strategyOwner } from './strategyRecord'

type Strategies = readonly StrategyRecord[]

/** Ready strategies stay: they may be missing in the reply, or in it without their marks. */
export function withAllStrategies(known: Strategies, reply: Strategies): StrategyRecord[] {
  return distinct([...reply, ...known.filter(isReadyMade)])
}

/** What belongs to nobody stays: the user's list says nothing about it. */
export function withUserStrategies(known: Strategies, reply: Strategies): StrategyRecord[] {
  const others = known.filter((strategy) => isReadyMade(strategy) || !strategyOwner(strategy))
  return distinct([...others, ...reply])
}

/** An entry of nobody's that the registry knows is the registry's. */
export function withRegistryStrategies(known: Strategies, registry: Strategies): StrategyRecord[] {
  const ids = new Set(registry.map(strategyIdOf))
  const others = known.filter(
    (strategy) =>
      !isReadyMade(strategy) && (strategyOwner(strategy) || !ids.has(strategyIdOf(strategy))),
  )
  return distinct([...registry, ...others])
}

export function withStrategy(known: Strategies, strategy: StrategyRecord): StrategyRecord[] {
  const id = strategyIdOf(strategy)
  const isKnown = known.some((entry) => strategyIdOf(entry) === id)
  if (!isKnown) return [...known, strategy]
  return known.map((entry) => (strategyIdOf(entry) === id ? strategy : entry))
}

/** Each strategy once: the later record wins, at the place of its own. */
function distinct(strategies: Strategies): StrategyRecord[] {
  const newest = new Map(strategies.map((strategy) => [strategyIdOf(strategy), strategy]))
  return strategies.filter((strategy) => {
    const id = strategyIdOf(strategy)
    return id === undefined || newest.get(id) === strategy
  })
}
