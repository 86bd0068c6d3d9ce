/*
 * Ties a Chart.js chart to the life of a Vue component: it is created once the canvas is mounted,
 * updated whenever the `data` getter yields something new, and destroyed before unmounting.
 */
import { Chart, type ChartConfiguration, type ChartType } from 'chart.js'
import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'

type Data<Type extends ChartType> = ChartConfiguration<Type>['data']

/** One chart for as long as its component lives. New data change it in place. */
export function useChart<Type extends ChartType>(
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
  data: () => Data<Type>,
  options: Omit<ChartConfiguration<Type>, 'data'>,
): void {
  let chart: Chart<Type> | undefined

  onMounted(() => {
    chart = new Chart<Type>(canvas.value!, { ...options, data: data() })
  })
  watch(data, ({ labels, datasets }) => {
    if (!chart) return
    chart.data.labels = labels
    // Copies into the existing dataset objects instead of replacing them, so Chart.js goes on from
    // what it has drawn. Each index must already exist in the chart, so later data may not have
    // more datasets than the first.
    datasets.forEach((set, index) => Object.assign(chart!.data.datasets[index]!, set))
    chart.update()
  })
  onBeforeUnmount(() => chart?.destroy())
}
