/*
 * Lets the user pick brand, model and connection type, shows the device list that fits the type,
 * and connects or disconnects with one button in the footer. The choices are read from the
 * settings, while one `CommunicationPage` carries the running work and is shared with the lists.
 * Link state and `busy` together give `locked`, which freezes choices and lists until the link is
 * down again. Once the link reports 'Connected', the screen closes if it is the top layer.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Bluetooth from '@mui/icons-material/Bluetooth'
import LinkOff from '@mui/icons-material/LinkOff'
import PlayCircle from '@mui/icons-material/PlayCircle'
import Smartphone from '@mui/icons-material/Smartphone'
import Wifi from '@mui/icons-material/Wifi'
import Box from '@mui/material/Box'
import { useContext, useEffect, useState } from 'react'
import { layers, type ScreenProps } from '../../../app/navigation.ts'
import { type Text, tr } from '../../../app/texts.ts'
import { MainActionButton } from '../../../app/ui/actions.tsx'
import { Notice, SectionCard } from '../../../app/ui/cards.tsx'
import { useSetting, useValue } from '../../../app/ui/hooks.tsx'
import { LayerContext } from '../../../app/ui/layerContext.tsx'
import { ChoiceRow, ValueRow } from '../../../app/ui/rows.tsx'
import { Screen } from '../../../app/ui/Screen.tsx'
import { receiverLinkState } from '../linkState.ts'
import { BleDevices } from './BleDevices.tsx'
import { BluetoothDevices } from './BluetoothDevices.tsx'
import { CommunicationPage } from './communicationPage.ts'
import {
  type ConnectionType,
  connectionTypeLabels,
  needsNoLink,
  type ReceiverChoice,
  receiverModelTable,
  shownConnectionType,
  shownReceiver,
} from './receiverModels.ts'
import { chooseModel, hasWifiLink } from './selection.ts'
import { WifiNetworks } from './WifiNetworks.tsx'

/** Which receiver to use and how to reach it. It closes by itself once the receiver is connected. */
export default function CommunicationScreen({ close }: ScreenProps) {
  // The initializer runs once per mount, so the effect below and the device lists work on the same
  // page object; a plain `new` would build another object at every render.
  const [page] = useState(() => new CommunicationPage())
  const linkState = useValue(receiverLinkState)
  const busy = useValue(page.busy)
  // Shown just while not locked, so the message of a failed attempt does not stand above the
  // button of a running one.
  const problem = useValue(page.problem)
  // Connect stays disabled during pairing, even if an address is already stored.
  const isPairing = useValue(page.classic.found).pairingAddress !== ''
  const receiver = shownReceiver(
    useSetting('comm_manufacturer', 'text')[0],
    useSetting('comm_model_type', 'text')[0],
  )
  const [storedType] = useSetting('target_transport', 'text')
  const type = shownConnectionType(storedType)
  // False until the first answer is in. The connection types therefore offer 'wifi' also when it
  // is the type already shown, or the current value would be missing from its own list in the
  // meantime.
  const wifiLink = useWifiLink(receiver)
  const [address] = useSetting('target_bdaddr', 'text')
  const [network] = useSetting('target_wifi_ssid', 'text')

  // The arrow function passes on what `page.open` returns, so React runs a function returned there
  // as the cleanup when the screen goes away. Braces around the call would drop it.
  useEffect(() => page.open(), [page])
  useCloseOnceConnected(close)

  // Such a brand has no connection type to choose and no device list, and it can be connected
  // without a stored address.
  const simple = needsNoLink(receiver.brand)
  const connected = linkState === 'Connected'
  // The footer tests this before `connected`: if the page is busy while the link state is still
  // 'Connected', the button shows the working state, and a tap on it disconnects.
  const connecting = busy || linkState === 'Connecting'
  const locked = connected || connecting
  // 'spp' and 'ble' share one address setting, which does not count for Wi-Fi. For example, type
  // 'wifi' with a stored network but `wifiLink` still false is not ready, even if a Bluetooth
  // address is stored.
  const ready = simple || (type === 'wifi' ? Boolean(network && wifiLink) : Boolean(address))

  return (
    <Screen
      title={tr('Communication', 'ارتباط')}
      footer={
        <Box sx={{ display: 'grid', gap: 1.25, p: 1.5, maxWidth: 720, mx: 'auto' }}>
          {problem && !locked && <Notice kind="error" text={problem} />}
          {connecting ? (
            <MainActionButton label={connectingText} working onClick={() => void page.disconnect()} />
          ) : connected ? (
            <MainActionButton
              label={tr('Disconnect', 'قطع اتصال')}
              icon={LinkOff}
              color="error"
              onClick={() => void page.disconnect()}
            />
          ) : (
            <MainActionButton
              label={tr('Connect', 'اتصال')}
              icon={connectIcon(receiver.brand, type)}
              disabled={!ready || isPairing}
              onClick={() => void page.connect()}
            />
          )}
        </Box>
      }
    >
      <SectionCard>
        <Choice
          title={tr('Device Manufacturer', 'سازنده دستگاه')}
          value={receiver.brand}
          items={Object.keys(receiverModelTable)}
          locked={locked}
          onChange={(brand) => void page.chooseBrand(brand)}
        />
        <Choice
          title={tr('Model Type', 'نوع مدل')}
          value={receiver.model}
          items={receiverModelTable[receiver.brand]}
          locked={locked}
          onChange={(model) => void chooseModel(model)}
        />
        {!simple && (
          <Choice
            title={tr('Connection Type', 'نوع اتصال')}
            value={type}
            items={wifiLink || type === 'wifi' ? ['spp', 'ble', 'wifi'] : ['spp', 'ble']}
            label={(item) => connectionTypeLabels[item]}
            locked={locked}
            onChange={(next) => void page.chooseConnectionType(next)}
          />
        )}
      </SectionCard>
      {receiver.brand === 'DEMO' && <Notice text={demoHelpText} />}
      {receiver.brand === 'ANDROID' && <Notice text={phoneHelpText} />}
      {!simple && type === 'spp' && <BluetoothDevices page={page} locked={locked} />}
      {!simple && type === 'ble' && <BleDevices page={page} locked={locked} />}
      {!simple && type === 'wifi' && <WifiNetworks page={page} locked={locked} hasWifiLink={wifiLink} />}
    </Screen>
  )
}

/** A choice that stands still while a receiver is connected: it cannot change then. */
function Choice<T extends string>({
  title,
  value,
  items,
  label = (item) => item,
  locked,
  onChange,
}: {
  title: Text
  value: T
  items: readonly T[]
  /**
   * Brands and models are shown as they are; connection types need a label, as a value like 'spp'
   * is not meant for the user.
   */
  label?: (item: T) => Text
  locked: boolean
  onChange: (item: T) => void
}) {
  if (locked) return <ValueRow title={title} value={label(value)} />
  return <ChoiceRow title={title} value={value} items={items} label={label} onChange={onChange} />
}

/**
 * The effect depends on the two fields, not on the object, so a new object with the same brand and
 * model does not ask again. After a change the previous answer stands until the new one arrives.
 */
function useWifiLink({ brand, model }: ReceiverChoice): boolean {
  const [has, setHas] = useState(false)
  useEffect(() => {
    // An answer can arrive after the model has changed or the screen has gone. The cleanup clears
    // this flag, so a late answer for the old model cannot overwrite the one for the new model.
    let current = true
    void hasWifiLink({ brand, model }).then((answer) => current && setHas(answer))
    return () => {
      current = false
    }
  }, [brand, model])
  return has
}

/**
 * Listens for as long as the screen is mounted; what `addListener` returns goes to React as the
 * cleanup.
 */
function useCloseOnceConnected(close: () => void): void {
  const layer = useContext(LayerContext)
  useEffect(
    () =>
      receiverLinkState.addListener(() => {
        // Layers that are already closing do not count. If another open layer lies above this
        // screen, `top` is that one, and the screen stays although the receiver is connected.
        const top = layers.value.findLast((other) => !other.closing)
        if (receiverLinkState.value === 'Connected' && top === layer) close()
      }),
    [layer, close],
  )
}

/**
 * The brand is tested first because a type is at hand for every brand: 'DEMO' with a stored type
 * of 'wifi' still gets the play icon.
 */
function connectIcon(brand: string, type: ConnectionType): SvgIconComponent {
  if (brand === 'DEMO') return PlayCircle
  if (brand === 'ANDROID') return Smartphone
  return type === 'wifi' ? Wifi : Bluetooth
}

const connectingText = tr('Connecting...', 'در حال اتصال…')

const demoHelpText = tr(
  'A simulated receiver for trying the app without hardware — nothing to pair. It walks a short track near a fixed start point and ripens from no fix to RTK fixed over about 15 seconds. Positions are invented: never record them as survey data.',
  'یک گیرنده شبیه‌سازی‌شده برای آزمودن برنامه بدون سخت‌افزار — نیازی به جفت‌سازی نیست. روی مسیری کوتاه نزدیک یک نقطه شروع ثابت حرکت می‌کند و ظرف حدود ۱۵ ثانیه از «بدون فیکس» به RTK فیکس می‌رسد. مختصات‌ها ساختگی‌اند: هرگز آنها را به عنوان داده نقشه‌برداری ثبت نکنید.',
)

const phoneHelpText = tr(
  "Uses this phone's built-in GNSS chip — nothing to pair. Accuracy is navigation-grade (metres), not survey-grade: there is no way to feed it RTK corrections.",
  'از تراشه GNSS داخلی همین گوشی استفاده می‌کند — نیازی به جفت‌سازی نیست. دقت آن در حد ناوبری (متر) است، نه نقشه‌برداری: امکان ارسال تصحیحات RTK به آن وجود ندارد.',
)
