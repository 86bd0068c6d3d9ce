export interface RuntimeSlice {
  timeframe?: string
  instruments?: string[]
}

/** A strategy of the gateway's registry, as it arrives: only its id is certain. */
export interface IssStrategy {
  strategy_id: string
  name?: string | null
  description?: string | null
  category?: string | null
  status?: string | null
  timeframes?: string[] | null
  instruments?: string[] | null
  runtime_slices?: RuntimeSlice[] | null
}

export const isActiveStrategy = ({ status }: IssStrategy) => status === 'active'
