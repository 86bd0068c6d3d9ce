import type { Component } from 'vue'
import { separatePart } from './failedPages'

/**
 * What features above the chart lay on every chart that a user works with, in the order of the
 * buttons.
 */
export const chartLayers: readonly Component[] = [
  separatePart(() => import('@/features/drawing/components/DrawingLayer.vue')),
  separatePart(() => import('@/features/backtesting/components/BacktestLayer.vue')),
  separatePart(() => import('@/features/signals/components/evaluator/OpportunityLayer.vue')),
]
