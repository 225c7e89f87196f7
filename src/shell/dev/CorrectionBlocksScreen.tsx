/*
 * Puts the building blocks for GNSS corrections on one page, so they can be looked at and tried
 * without setting up a rover or a base. The first rover panel counts real correction bytes from
 * the phone, while the other panels show made-up mountpoints, radio settings and counts. The TCP
 * rows start and stop a real connection, and its state comes back to the page through the shared
 * status text.
 */
import { showMessage } from '../../app/messages.ts'
import { openScreen } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useValue } from '../../app/ui/hooks.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { ValueHolder } from '../../app/valueHolder.ts'
import { startTcpCorrections, stopCorrections } from '../../corrections/correctionControl.ts'
import { correctionStatusText } from '../../corrections/correctionState.ts'
import { MountpointSettings } from '../../corrections/MountpointSettings.tsx'
import { NtripProfileCard } from '../../corrections/NtripProfileCard.tsx'
import { phoneCorrectionByteCount, phoneCorrectionLastDataMs } from '../../corrections/phoneCorrections.ts'
import { ReceiverStatusPanel } from '../../corrections/status_panel/ReceiverStatusPanel.tsx'

/**
 * Passes the holders themselves, not their present values, so the panel can read the count and the
 * time of the last data as they change.
 */
const relay = { count: phoneCorrectionByteCount, lastDataMs: phoneCorrectionLastDataMs }
/**
 * Stands in for a relay that counts messages instead of bytes. Both values are set once when the
 * module loads, and nothing on this page writes them, so the last data is 30 seconds old at
 * loading and grows older from then on.
 */
const messages = { count: new ValueHolder(128), lastDataMs: new ValueHolder(Date.now() - 30_000) }

/** What pages that set up a rover or a base show of its corrections. */
export default function CorrectionBlocksScreen() {
  // Subscribes the page to the status text, which is why the subtitle of the Connect row follows
  // the connection without any state kept here.
  const status = useValue(correctionStatusText)
  return (
    <Screen title={tr('Correction blocks', 'اجزای تصحیحات')}>
      <ReceiverStatusPanel
        title={tr('Rover', 'روور')}
        workMode="roverPhoneInternet"
        mountpoint="RTCM32"
        relay={relay}
        checksUse
        onClick={() => void openScreen('ntripProfiles')}
      />
      <NtripProfileCard />
      <MountpointSettings datalink="phoneInternet" />
      <SectionCard title="TCP">
        <ValueRow title={tr('TCP servers', 'سرورهای TCP')} onClick={() => void openScreen('tcpServers')} />
        <ValueRow
          title={tr('Connect', 'اتصال')}
          subtitle={status}
          onClick={() => {
            // A start that cannot go ahead returns its problem as a value, which is shown as an
            // error. A falsy result shows nothing here, and progress is then seen in the subtitle.
            const problem = startTcpCorrections()
            if (problem) showMessage(problem, { kind: 'error' })
          }}
        />
        <ValueRow title={tr('Disconnect', 'قطع اتصال')} onClick={stopCorrections} />
      </SectionCard>
      <ReceiverStatusPanel
        title={tr('Rover with its own modem', 'روور با مودم خود')}
        workMode="roverPhoneInternet"
        mountpoint="A-MOUNT-POINT-WITH-A-LONG-NAME"
        relay={messages}
        rateUnit="msg/s"
        fullScaleRate={4}
        countText={(count) => tr(`${count} RTCM messages used`, `${count} پیام RTCM استفاده شد`)}
      />
      <ReceiverStatusPanel
        title={tr('Base over internet', 'بیس از طریق اینترنت')}
        workMode="baseInternet"
        mountpoint="BASE12"
        wifiSsid="Site office"
      />
      <ReceiverStatusPanel
        title={tr('Base over radio', 'بیس از طریق رادیو')}
        workMode="baseRadio"
        radio={{ channel: '3', frequencyMhz: '433.500', protocol: 'TRIMTALK', power: 'High', status: '300' }}
      />
    </Screen>
  )
}
