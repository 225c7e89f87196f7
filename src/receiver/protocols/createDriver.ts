/*
 * Turns a stored brand and model into the driver that talks to that receiver. Both names are
 * normalised first, and the switch sees only the results, so older stored names keep working. Some
 * drivers are imported at the top; the others load inside their own case, which is why the
 * function is asynchronous and a failed load rejects its promise.
 */
import { DemoReceiverAdapter, ReplyAdapterGeIns } from './dotted/dottedDriver.ts'
import type { ReceiverDriver } from './driver.ts'
import { TextLineReceiverAdapter } from './genericDriver.ts'
import { PhoneGnssReceiverAdapter } from './phoneDriver.ts'

/** Names under which a brand was stored before. */
const brandAliases = new Map([
  ['eSurvey', 'STONEX'],
  ['Stonex', 'STONEX'],
  ['APEX', 'VOREV'],
])

/** Models that differ in name only. */
const genericModels = new Map([
  ['STONEX', ['S11', 'S3II SE', 'RTK']],
  ['ATLAS', ['NetBOX1', 'A20PRO']],
])

/**
 * The match is exact: "Stonex" becomes "STONEX", while a spelling outside the table comes back
 * unchanged.
 */
export function normaliseReceiverBrand(brand: string): string {
  return brandAliases.get(brand) ?? brand
}

/**
 * Normalises the brand itself, so an old brand name works here too: "Stonex" with "S11" gives
 * "Generic", but "FOIF" with "S11" keeps "S11".
 */
export function normaliseReceiverModel(brand: string, model: string): string {
  return genericModels.get(normaliseReceiverBrand(brand))?.includes(model) ? 'Generic' : model
}

/** The driver of a receiver; any unknown brand is read as standard sentences. Each family loads when it is needed. */
export async function createReceiverDriver(
  storedBrand: string,
  storedModel: string,
): Promise<ReceiverDriver> {
  const brand = normaliseReceiverBrand(storedBrand)
  const model = normaliseReceiverModel(brand, storedModel)
  switch (brand) {
    case 'DEMO':
      return new DemoReceiverAdapter()
    case 'STONEX':
    case 'FOIF':
      return new ReplyAdapterGeIns(brand, model)
    case 'VOREV': {
      // Within this brand the model picks the protocol: "VOR1" alone gets the framed driver.
      if (model !== 'VOR1') {
        const { ReplyAdapterPppNav } = await import('./flat/flatDriver.ts')
        return new ReplyAdapterPppNav(model)
      }
      const { ReplyAdapterDecimalFramed } = await import('./vor1/vor1Driver.ts')
      return new ReplyAdapterDecimalFramed(model)
    }
    case 'ATLAS': {
      const { ReplyAdapterBestPos } = await import('./atlas/atlasDriver.ts')
      return new ReplyAdapterBestPos(model)
    }
    case 'SANDING': {
      const { ReplyAdapterSic } = await import('./sic/sicDriver.ts')
      return new ReplyAdapterSic(model)
    }
    case 'CHC': {
      const { ChcProtocolAdapter } = await import('./chc/chcDriver.ts')
      return new ChcProtocolAdapter(model)
    }
    case 'RAYMAND': {
      const { RaymandStatusApplier } = await import('./raymand/raymandDriver.ts')
      return new RaymandStatusApplier(model)
    }
    case 'ANDROID':
      return new PhoneGnssReceiverAdapter()
    default:
      return new TextLineReceiverAdapter()
  }
}
