/**
 * Lists the periods on offer with a short label and a full title; periodLabel finds the title, or
 * gives back a period that isn't listed.
 */
export const timePeriods = [
  { value: '1d', label: '1D', title: 'Last 24 Hours' },
  { value: '1w', label: '1W', title: 'Last Week' },
  { value: '1m', label: '1M', title: 'Last Month' },
  { value: '3m', label: '3M', title: 'Last 3 Months' },
  { value: '1y', label: '1Y', title: 'Last Year' },
]

export const periodLabel = (period: string) =>
  timePeriods.find(({ value }) => value === period)?.title ?? period
