import { showOptionPickerSheet, showRadioFrequencyDialog } from '../../app/dialogs.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { runReceiverCommands } from '../link/commandRunner.ts'
import { liveValue } from '../link/liveData.ts'
import { activeDriver } from '../link/receiver.ts'
import type { FormControl, Row } from './settingsForm.ts'

export interface RadioValues {
  /** From 1. */
  channel: number
  freq: number
  /** The user's own frequency, which lies in the last channel. */
  userFreq: boolean
  protocolCode: number
}

/** The channels in MHz: those that the receiver told, else the usual ones of its family. */
export function radioFrequencyTable(): readonly number[] {
  const table = liveValue('device_radio_freq_table')
  return Array.isArray(table) && table.length > 0
    ? table
    : activeDriver.value.settingOptions().radioFrequenciesMhz
}

/** What the radio will be on: the channel's frequency, or the user's own. */
export function radioFrequency({ channel, freq, userFreq }: RadioValues): number {
  return userFreq ? freq : (radioFrequencyTable()[channel - 1] ?? freq)
}

/**
 * A saved configuration holds the frequency that its channel had: where this receiver's channels differ, another one has
 * it, or the last one gets it. Rovers and base would not hear each other otherwise.
 */
export function withSavedFrequency(values: RadioValues, table: readonly number[]): RadioValues {
  const { channel, freq, userFreq } = values
  const isSaved = (mhz: number | undefined) => mhz !== undefined && Math.abs(mhz - freq) < 0.0005
  if (userFreq || freq === 0 || table.length === 0 || isSaved(table[channel - 1])) return values
  const index = table.findIndex(isSaved)
  return index < 0 ? { ...values, channel: table.length, userFreq: true } : { ...values, channel: index + 1 }
}

export function radioProtocolLabel(code: number): string {
  const { radioProtocols } = activeDriver.value.settingOptions()
  return radioProtocols.find((option) => option.code === code)?.name ?? String(code)
}

/** Protocol of the receiver's list that a form begins with. */
export function firstRadioProtocol(): number {
  return activeDriver.value.settingOptions().radioProtocols[0]?.code ?? 3
}

/** The rows of a receiver's own radio. `tableQuestion` makes it tell its channels, where it can be asked. */
export function radioRows(
  values: RadioValues,
  control: FormControl<RadioValues>,
  tableQuestion?: string,
): Row<RadioValues>[] {
  const { channel, userFreq } = values
  const table = radioFrequencyTable()
  const frequency = radioFrequency(values)
  const ownChannel = activeDriver.value.settingOptions().customFrequencyAllowed ? table.length : 0

  async function enterOwnFrequency(): Promise<void> {
    const { minFrequencyMhz, maxFrequencyMhz } = activeDriver.value.settingOptions()
    const freq = await showRadioFrequencyDialog(frequency || undefined, minFrequencyMhz, maxFrequencyMhz)
    if (freq !== undefined) control.change({ channel: ownChannel, freq, userFreq: true })
  }

  async function pickChannel(): Promise<void> {
    const chosen = await showOptionPickerSheet({
      title: tr('Channel', 'کانال'),
      current: userFreq ? ownChannel : channel,
      options: table.map((mhz, index) => {
        const number = index + 1
        return number === ownChannel
          ? {
              value: number,
              label: ownFrequencyText,
              note: tr(
                `Channel ${ownChannel} - set your own frequency`,
                `کانال ${ownChannel} - فرکانس دلخواه`,
              ),
            }
          : { value: number, label: `\u2066${number}  ·  ${mhz.toFixed(3)} MHz\u2069` }
      }),
    })
    if (chosen === undefined) return
    if (chosen === ownChannel) await enterOwnFrequency()
    else control.change({ channel: chosen, freq: table[chosen - 1], userFreq: false })
  }

  const readRow: Row<RadioValues>[] = tableQuestion
    ? [
        {
          kind: 'value',
          title: tr('Read Channels', 'خواندن کانال‌ها'),
          onTap: () => void runReceiverCommands([tableQuestion]),
        },
      ]
    : []
  return [
    ...readRow,
    {
      kind: 'value',
      key: 'channel',
      title: tr('Channel', 'کانال'),
      value: userFreq ? ownFrequencyText : String(channel),
      onTap: () => void pickChannel(),
    },
    {
      kind: 'value',
      key: 'freq',
      title: tr('Frequency (MHz)', 'فرکانس (مگاهرتز)'),
      value: frequency.toFixed(3),
      onTap: userFreq ? () => void enterOwnFrequency() : undefined,
    },
    {
      kind: 'choice',
      key: 'protocolCode',
      title: tr('Protocol', 'پروتکل'),
      choices: activeDriver.value.settingOptions().radioProtocols.map(({ code }) => code),
      label: (code) => joinTexts(radioProtocolLabel(code)),
    },
  ]
}

const ownFrequencyText = tr('User-defined', 'تعریف کاربر')
