/**
 * Defines the text of an article and holds a fixed stock of 24 of them about the wider world. The
 * news desk picks from the stock by position, moving on seven places each time, so both the order
 * and the number of entries decide what appears when. All are used because 7 and 24 share no
 * factor; with a length divisible by 7 the desk would keep returning to the same few. One is taken
 * each hour, so with 24 entries a text comes back daily in the same UTC hour: for seed 1, entry 1
 * (the Fed minutes) after 00:30 and entry 8 (the Swiss National Bank) after 01:30, counting from
 * 0.
 */
export interface Story {
  /**
   * A headline without a closing full stop, both in the stock below and in the stories the desk
   * writes from prices.
   */
  title: string
  /**
   * Complete sentences that can stand without `further`. Stock texts return day after day while
   * the simulated prices move on, so they name no exchange rate and no calendar date that could
   * contradict the market.
   */
  description: string
  /** How the text goes on after the description. */
  further: string
}

/** What a news desk writes about beside the prices themselves. */
export const STORIES: readonly Story[] = [
  {
    title: 'ECB officials see room for patience as inflation settles near target',
    description:
      'Several members of the Governing Council said there was no hurry to move the deposit rate again while services inflation eases only slowly.',
    further:
      'Money markets price a little less than one further step over the next twelve months, and the euro held its gains after the remarks.',
  },
  {
    title: 'Fed minutes show a divided committee on the pace of easing',
    description:
      'Most participants judged policy to be well placed, while a minority saw growing risk to employment from keeping rates high for too long.',
    further:
      'Treasury yields barely moved. The dollar gave back an early rise as traders looked ahead to the next inflation report.',
  },
  {
    title: 'Bank of Japan signals further steps if wages keep rising',
    description:
      'The deputy governor said that real rates remain very low and that policy will be adjusted if the outlook for prices is realised.',
    further:
      'The yen firmed against all major currencies. Large employers publish the first results of the spring wage round next month.',
  },
  {
    title: 'Bank of England holds as services prices prove stubborn',
    description:
      'The Monetary Policy Committee left Bank Rate unchanged and repeated that a gradual and careful approach remains appropriate.',
    further:
      'Two members preferred a cut. Sterling rose briefly before settling, as the tone of the statement was close to expectations.',
  },
  {
    title: 'US retail sales beat forecasts on strong online spending',
    description:
      'Sales grew faster than economists expected, with gains in nine of thirteen categories and an upward revision to the month before.',
    further:
      'The control group, which feeds into growth estimates, increased as well. Some banks raised their tracking figures for the quarter.',
  },
  {
    title: 'German factory orders drop as demand from abroad fades',
    description:
      'New orders fell more than forecast after a month inflated by large contracts for aircraft and ships.',
    further:
      'Without such large contracts, orders were almost flat. The ministry expects industry to remain weak into the spring.',
  },
  {
    title: 'Australian jobs growth surprises, unemployment steady',
    description:
      'Employers added more workers than expected, most of them full-time, and participation climbed back to its record.',
    further:
      'Futures trimmed the chance of a rate cut at the next meeting of the Reserve Bank. The Australian dollar led gains in the region.',
  },
  {
    title: 'Canada inflation slows, leaving the door open for a cut',
    description:
      'Headline inflation came in a tenth below forecasts, helped by cheaper fuel, and both core measures edged lower.',
    further:
      'The Canadian dollar slipped after the release. Governing Council meets again in three weeks.',
  },
  {
    title: 'Swiss National Bank repeats it will act against a strong franc if needed',
    description:
      'The chairman said that interventions remain available, but that the policy rate is the main instrument.',
    further:
      'Inflation in Switzerland has stayed close to zero for months, and imported goods became cheaper again.',
  },
  {
    title: 'New Zealand dollar steadies ahead of dairy auction',
    description:
      'Traders expect a small rise in whole milk powder after three falls in a row, which would support export income.',
    further: 'Volumes were light, and the pair kept to the range of the past two weeks.',
  },
  {
    title: 'Options desks report quiet demand for protection before payrolls',
    description:
      'One-week volatility in the major pairs stands below its average of the year, even with the employment report inside the window.',
    further:
      'Dealers see more interest in cheap structures that gain from a break of the recent range than in outright hedges.',
  },
  {
    title: 'Oil slides on supply hopes, weighing on commodity currencies',
    description:
      'Crude lost more than two percent after reports that producers may bring back output earlier than planned.',
    further:
      'The Canadian dollar and the Norwegian krone lagged. Analysts note that inventories are still below their five-year average.',
  },
  {
    title: 'Eurozone business activity picks up for a third month',
    description:
      'The composite index of purchasing managers rose further above the line that separates growth from contraction, led by services.',
    further:
      'New orders increased, while firms reported the smallest rise of input prices in half a year.',
  },
  {
    title: 'Tariff talks resume as negotiators look for a narrow deal',
    description:
      'Officials from both sides meet again this week to discuss exemptions for car parts and farm goods.',
    further:
      'Investors have grown used to slow progress: the reaction in currencies was limited to the Mexican peso.',
  },
  {
    title: 'Japanese exporters raise hedges as the yen swings',
    description:
      'Several carmakers told investors that they now cover a larger share of their dollar income for the coming half-year.',
    further:
      'Brokers link some of the recent selling of dollars in the Tokyo morning to such orders.',
  },
  {
    title: 'UK wage growth cools, easing pressure on the Bank of England',
    description:
      'Regular pay rose at the slowest annual pace in two years, and vacancies declined again.',
    further: 'Sterling weakened slightly. Markets now see a cut by the summer as likely.',
  },
  {
    title: 'Month-end flows may favour the dollar, bank models suggest',
    description:
      'After a strong month for American shares, funds abroad would have to sell less of their dollar hedges than usual.',
    further: 'The signal is moderate for most pairs and strongest against the Swiss franc.',
  },
  {
    title: 'Chinese data lift the mood in Asian trading',
    description:
      'Industrial output and retail sales both grew faster than expected, and home prices fell less than in previous months.',
    further:
      'The Australian and New Zealand dollars profited most, as they often do from such news.',
  },
  {
    title: 'US jobless claims stay low as layoffs remain rare',
    description:
      'First-time applications for benefits were little changed last week and remain near the lower end of their range.',
    further:
      'Continuing claims edged up, which suggests that finding a new position takes somewhat longer.',
  },
  {
    title: 'Gold holds near its high while real yields drift',
    description:
      'Buying by central banks and steady demand from funds kept the metal close to its record.',
    further: 'A firmer dollar has capped gains for now, dealers in London said.',
  },
  {
    title: 'Survey: fund managers cut dollar holdings to neutral',
    description:
      'The share of managers who call the dollar overvalued fell to its lowest level in eighteen months.',
    further:
      'The same survey shows the largest preference for euro area shares since the start of the series.',
  },
  {
    title: 'French budget vote passes without drama, bond spreads narrow',
    description:
      'The gap between French and German ten-year yields shrank to its smallest since last summer after parliament approved the plan.',
    further: 'The euro showed little reaction, since few had expected another delay.',
  },
  {
    title: 'Payments firms report record turnover in currency markets',
    description:
      'Average daily volume increased by a tenth from a year earlier, with the fastest growth in electronic spot trading.',
    further:
      'Spreads in the major pairs were close to their lows outside the hours after New York closes.',
  },
  {
    title: 'Week ahead: inflation reports and two central bank meetings',
    description:
      'Price data from the United States and the euro area frame decisions in Canada and New Zealand.',
    further:
      'Liquidity may thin out towards the end of the week, when several Asian markets are closed for a holiday.',
  },
]
