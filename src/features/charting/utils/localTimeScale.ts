import { defaultHorzScaleBehavior, type UTCTimestamp } from 'lightweight-charts'

const UtcTimeScale = defaultHorzScaleBehavior()

type UtcTimeScale = InstanceType<typeof UtcTimeScale>
type Moment = ReturnType<UtcTimeScale['convertHorzItemToInternal']>

const DAY = 86_400

/** Labels a chart's times by the user's clock; the kit alone knows UTC. */
export class LocalTimeScale extends UtcTimeScale {
  /** A daily candle belongs to a date, whatever the clock says there. */
  private hasDaysOnly = false

  override fillWeightsForPoints(
    ...[points, start]: Parameters<UtcTimeScale['fillWeightsForPoints']>
  ) {
    // The weight of a time depends on the one before it.
    const former = Math.max(0, start - 1)
    const changed = points.slice(former)
    const areDays = changed.every(({ time }) => this.secondsOf(time) % DAY === 0)
    this.hasDaysOnly = areDays && (start === 0 || this.hasDaysOnly)
    const local = changed.map((point) => ({ ...point, time: this.toLocal(point.time) }))
    super.fillWeightsForPoints(local, start - former)
    changed.forEach((point, i) => (point.timeWeight = local[i]!.timeWeight))
  }

  override formatHorzItem(time: Moment): string {
    const text = super.formatHorzItem(this.toLocal(time))
    return this.hasDaysOnly ? text.replace(/\s+00:00$/, '') : text
  }

  override formatTickmark(...[mark, options]: Parameters<UtcTimeScale['formatTickmark']>): string {
    return super.formatTickmark({ ...mark, time: this.toLocal(mark.time) }, options)
  }

  private secondsOf(time: Moment): number {
    return Number(this.key(time))
  }

  /** The moment at which a clock in Greenwich shows what the user's shows at `time`. */
  private toLocal(time: Moment): Moment {
    if (this.hasDaysOnly) return time
    const seconds = this.secondsOf(time)
    const minutesBehind = new Date(seconds * 1000).getTimezoneOffset()
    if (minutesBehind === 0) return time
    return this.convertHorzItemToInternal((seconds - minutesBehind * 60) as UTCTimestamp)
  }
}
