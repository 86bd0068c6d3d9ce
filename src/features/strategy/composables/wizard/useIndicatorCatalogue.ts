/*
 * Offers a list of indicators that starts with the built-in catalogue and grows by the names the
 * gateway reports. A failed or malformed reply leaves the list as it was, so the picker works
 * without the gateway.
 */
import { shallowRef } from 'vue'
import { indicatorSignalService } from '@/core/services/api/indicatorSignal'
import { isRecord } from '@/core/utils/records'
import {
  formatIndicatorName,
  indicatorMetadata,
  type IndicatorInfo,
} from '../../utils/wizard/indicatorCatalogue'

/** What the picker offers: the editor's own catalogue and whatever else the gateway can compute. */
export function useIndicatorCatalogue() {
  const availableIndicators = shallowRef<readonly IndicatorInfo[]>(indicatorMetadata)

  async function fetchIndicators(): Promise<void> {
    try {
      const reply = await indicatorSignalService.getIndicators()
      const names = isRecord(reply) && Array.isArray(reply.indicators) ? reply.indicators : []
      // Read after the reply has come, so that overlapping or repeated calls don't add a name
      // twice.
      const known = new Set(availableIndicators.value.map(({ key }) => key))
      // Keyed in lower case: of “Foo” and “FOO” one entry remains, titled after the last spelling.
      const further = new Map(
        names
          .filter((name): name is string => typeof name === 'string' && name !== '')
          .filter((name) => !known.has(name.toLowerCase()))
          .map((name) => [name.toLowerCase(), toInfo(name)]),
      )
      // A shallowRef notices a new array, not a push into the old one.
      availableIndicators.value = [...availableIndicators.value, ...further.values()]
    } catch (error) {
      console.error('Failed to fetch indicators from ISS:', error)
    }
  }

  return {
    availableIndicators,
    fetchIndicators,
    indicatorSearch: shallowRef(''),
    selectedCategory: shallowRef('all'),
  }
}

function toInfo(name: string): IndicatorInfo {
  const title = formatIndicatorName(name)
  return {
    key: name.toLowerCase(),
    name: title,
    category: 'other',
    description: `Technical indicator: ${title}`,
    defaultParams: {},
  }
}
