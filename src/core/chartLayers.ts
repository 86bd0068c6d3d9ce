import { defineAsyncComponent, type Component } from 'vue'

/**
 * What features above the chart lay on every chart that a user works with, in the order of the
 * buttons. As `defineAsyncComponent`, so that the first load stays small.
 */
export const chartLayers: readonly Component[] = [
  defineAsyncComponent(() => import('@/features/drawing/components/DrawingLayer.vue')),
  defineAsyncComponent(
    () => import('@/features/signals/components/evaluator/OpportunityLayer.vue'),
  ),
]
