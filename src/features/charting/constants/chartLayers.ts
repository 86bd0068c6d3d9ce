import type { Component, InjectionKey } from 'vue'

/**
 * Through it the application hands every chart the layers of features that stand on this one, in
 * the order of their buttons.
 */
export const chartLayersKey: InjectionKey<readonly Component[]> = Symbol('chart layers')

/** The id of the element in the toolbar where a layer's buttons stand; null without a toolbar. */
export const toolPlaceKey: InjectionKey<string | null> = Symbol('tool place')
