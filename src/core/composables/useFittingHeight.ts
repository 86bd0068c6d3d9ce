import { useResizeObserver, useWindowSize } from '@vueuse/core'
import { onMounted, shallowRef, watch, type Ref } from 'vue'

type MeasuredElement = () => HTMLElement | null | undefined

export interface FittingHeightOptions {
  /** The element that gets the height. */
  part: MeasuredElement
  /** What ends last of all that has to stay in sight with it. */
  last: MeasuredElement
  smallest: number
  /** What stays free under that, in pixels. */
  below?: () => number
  /** What all of it lies in and scrolls with; the page, if nothing else. */
  frame?: MeasuredElement
}

/** The height at which a part lets what belongs to it reach down to the window's lower edge. */
export function useFittingHeight(options: FittingHeightOptions): Readonly<Ref<number>> {
  const { part, last, smallest, below = () => 0, frame = () => document.documentElement } = options
  const { height: windowHeight } = useWindowSize()
  const fitting = shallowRef(smallest)

  function fit(): void {
    const [own, end, around] = [part, last, frame].map((element) =>
      element()?.getBoundingClientRect(),
    )
    if (!own || !end || !around) return
    const taken = own.top - around.top + (end.bottom - own.bottom) + below()
    fitting.value = Math.max(Math.floor(windowHeight.value - taken), smallest)
  }

  onMounted(fit)
  watch([windowHeight, below, frame], fit, { flush: 'post' })
  // What stands above can grow later, and pushes the part down.
  useResizeObserver(() => [...ancestors(part())], fit)
  return fitting
}

function* ancestors(element: HTMLElement | null | undefined): Generator<HTMLElement> {
  for (let next = element; next; next = next.parentElement) yield next
}
