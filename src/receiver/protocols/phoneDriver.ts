import { TextLineReceiverAdapter } from './genericDriver.ts'

/** This device's own GNSS: it sends sentences and takes no commands. */
export class PhoneGnssReceiverAdapter extends TextLineReceiverAdapter {
  override readonly family = 'phone'
  constructor() {
    super('Android Internal GPS')
  }

  override encodeCommand(): { outcome: 'refused' } {
    return { outcome: 'refused' }
  }
}
