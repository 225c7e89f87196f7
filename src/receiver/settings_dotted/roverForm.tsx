/*
 * Defines the rover page of dotted-key receivers as one form object: where its values come from,
 * which rows show, what blocks it, which command lines go out and how a set-up is saved, restored
 * and summarised. Nearly everything branches on `values.link`, the data link chosen on the page.
 * Starting values are layered from app storage, the receiver's reports, the active NTRIP profile
 * and the current TCP server. In the other direction, `remember` writes entries back to app
 * storage, while `follow` records the link as a number and hands the caster or server to the
 * corrections that this device fetches itself.
 */
import { type Text, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { SettingSwitchRow } from '../../app/ui/rows.tsx'
import { ntripProfileStore } from '../../corrections/ntripProfiles.ts'
import { CorrectionLinkCard } from '../settings/CorrectionLinkCard.tsx'
import { casterSections } from '../settings/casterSections.tsx'
import { networkRows, networkTexts } from '../settings/networkRows.ts'
import { radioFrequency, radioProtocolLabel, radioRows } from '../settings/radioRows.ts'
import {
  casterFromStore,
  casterOf,
  isMakersCaster,
  noCaster,
  receiverCasterProblem,
  storedCaster,
} from '../settings/roverCaster.ts'
import { externalRadioText, noCorrectionsText, notRoverText } from '../settings/roverTexts.ts'
import { type EsuRoverProfile, esuRoverConfigurations } from '../settings/savedConfigurations.ts'
import type { FormControl, RowProblem, Section, SettingsForm } from '../settings/settingsForm.ts'
import { buildDefaultConfigName } from '../settings/sharedBase.ts'
import { inFlag, inInteger, inText, storedValues } from '../settings/storedValues.ts'
import {
  dottedWord,
  networkQuestions,
  receiverSimNotice,
  withReceiverWifi,
  withReportedNetwork,
} from './dottedReceiver.ts'
import {
  asIs,
  baudRow,
  commonFields,
  cutoffRow,
  datalinkTexts,
  frequencyTableQuestion,
  ownFrequencyProblem,
  rawDataRows,
  readRadioProtocol,
  rememberRadioProtocol,
  reportedFrequencyTable,
  savedRadio,
} from './dottedRows.ts'
import {
  type DottedRoverValues,
  dottedRoverFormCommands,
  offeredRoverLinks,
  type RoverLink,
  roverLinkCode,
  roverLinkOf,
} from './roverCommands.ts'
import { adoptRoverServer, currentTcpServer } from './roverServer.ts'
import { settingLines } from './settingLines.ts'
import { tcpServerSection } from './tcpServerSection.tsx'

/**
 * The `Record` type makes the compiler demand a text for each `RoverLink`, so a link added to that
 * type cannot go without a name here.
 */
const roverLinkTexts: Record<RoverLink, Text> = {
  ...datalinkTexts,
  phoneInternet: tr('Phone Internet', 'اینترنت گوشی'),
  none: tr('None', 'هیچ'),
}

/**
 * Takes any string, since a link may come from outside the type. The cast only satisfies the
 * compiler; a link without a text is shown as its raw word instead of as nothing.
 */
export function roverLinkText(link: string): Text {
  return roverLinkTexts[link as RoverLink] ?? link
}

/**
 * One field map serves both `readRoverValues` and `remember`, so a field added here is restored as
 * well as kept. The storage keys have to stay as they are, or entries already stored on a device
 * are no longer found.
 */
const stored = storedValues({
  ...commonFields,
  connectMode: inText<'NTRIP' | 'TCP Client'>('esu_rover_connect_mode', 'NTRIP', ['NTRIP', 'TCP Client']),
  gga: inInteger('esu_rover_gga_interval', 5),
  autoConnect: inFlag('esu_rover_net_auto_connect'),
  artk: inFlag('esu_rover_artk'),
  artkAge: inInteger('esu_rover_artk_age', 30),
  netMode: inText<'WIFI' | 'GPRS'>('esu_rover_net_mode', 'GPRS', ['WIFI', 'GPRS']),
  wifiSsid: inText('esu_rover_wifi_ssid', ''),
  wifiPass: inText('esu_rover_wifi_pass', ''),
})

/** The common rover pages and the corrections know these links by number; all others count as a radio. */
const datalinkNumbers: Record<string, number> = { phoneInternet: 0, deviceInternet: 1 }
/**
 * Kept apart from `stored` because this number is no form value: `follow` derives it from the
 * link, and `readRoverValues` does not read it back.
 */
const linkNumber = storedValues({ datalink: inInteger('rover_datalink', 0) })

/**
 * Later spreads win over earlier ones, so their order matters. The link at the top is only a
 * fallback for when the stored or reported values bring none. The caster and the TCP server come
 * after the stored values, so the page opens with the servers that are in use in the app.
 */
function readRoverValues(): DottedRoverValues {
  return {
    link: 'phoneInternet',
    ...withReportedNetwork(stored.read()),
    protocolCode: readRadioProtocol(),
    ...casterOf(ntripProfileStore.active),
    ...currentTcpServer(),
    reportedTable: reportedFrequencyTable(),
  }
}

/**
 * Asks for two fields only, so that `fromRecord` can call it before the full values exist. The
 * connect mode counts for the phone's internet alone: `deviceInternet` with a leftover 'TCP
 * Client' still gives true, while `phoneInternet` with 'TCP Client' gives false.
 */
const usesCaster = ({ link, connectMode }: Pick<DottedRoverValues, 'link' | 'connectMode'>): boolean =>
  link === 'deviceInternet' || (link === 'phoneInternet' && connectMode === 'NTRIP')

/** The rover form of dotted-key receivers. */
export const dottedRoverForm: SettingsForm<DottedRoverValues, EsuRoverProfile> = {
  family: 'dotted',
  sends: 'all',
  closesWhenDone: true,
  title: ({ link }) => roverLinkText(link),
  // Depends on the link, so the receiver is asked only for what the visible rows need. For
  // `externalRadio`, `phoneInternet` or `none` both spreads are empty and nothing is asked.
  questions: ({ link }) => [
    ...(link === 'deviceInternet' ? networkQuestions : []),
    ...(link === 'internalRadio' ? [frequencyTableQuestion] : []),
  ],
  read: readRoverValues,
  sections: roverSections,
  check: roverProblem,
  commands: (values) => settingLines(dottedRoverFormCommands(values)),
  vitalText: notRoverText,
  doneText: ({ link, netMode, wifiSsid }) =>
    link === 'deviceInternet' && netMode === 'WIFI'
      ? tr(`Settings applied. Wi-Fi: ${wifiSsid}`, `تنظیمات اعمال شد. وای‌فای: \u2068${wifiSsid}\u2069`)
      : tr('Settings applied', 'تنظیمات اعمال شد'),
  async remember(values) {
    await stored.write(values)
    await rememberRadioProtocol(values)
  },
  // With a saved configuration, a changed TCP address is stored as a server profile under that
  // configuration's name. Without one, it is kept as a typed address and no TCP profile stays
  // active.
  async follow(values, saved) {
    // Links missing from the map, such as `internalRadio`, `externalRadio` and `none`, are written
    // as 2. It has to be `??` and not `||`, because `phoneInternet` maps to 0, which `||` would
    // turn into 2 and so into a radio.
    await linkNumber.write({ datalink: datalinkNumbers[values.link] ?? 2 })
    await adoptRoverServer(values, saved)
  },
  configurations: {
    store: esuRoverConfigurations,
    defaultName: ({ link }) => buildDefaultConfigName('Rover', roverLinkText(link)),
    // Normalises what the chosen link does not use, so that leftovers of another link are not
    // saved: Wi-Fi name and password are blanked unless the receiver goes online over Wi-Fi, and
    // `deviceInternet` is recorded as 'NTRIP' whatever the connect mode was.
    toRecord(values, { id, name, createdAt }) {
      const { link, connectMode, tcpHost, tcpPort, netMode } = values
      const viaTcp = link === 'phoneInternet' && connectMode === 'TCP Client'
      const viaWifi = link === 'deviceInternet' && netMode === 'WIFI'
      // A record has a single host and port for both kinds of server. A caster is stored from the
      // values themselves. A TCP server starts from `noCaster` and replaces only host and port, so
      // caster entries left in the form do not get into it. For radio links `viaTcp` is false,
      // spreading it adds nothing, and `noCaster` remains.
      const server = usesCaster(values)
        ? values
        : { ...noCaster, ...(viaTcp && { host: tcpHost, port: tcpPort }) }
      return {
        id,
        name,
        datalink: roverLinkCode(link),
        connectMode: link === 'deviceInternet' ? 'NTRIP' : connectMode,
        cutoff: values.cutoff,
        recordRaw: values.recordRaw,
        ...storedCaster(server),
        netMode,
        wifiSsid: viaWifi ? values.wifiSsid : '',
        wifiPass: viaWifi ? values.wifiPass : '',
        channel: values.channel,
        freq: radioFrequency(values),
        userFreq: values.userFreq,
        protocolCode: values.protocolCode,
        protocolLabel: radioProtocolLabel(values.protocolCode),
        baud: values.baud,
        createdAt,
      }
    },
    // The reverse of `toRecord`: the shared host and port go back to the caster fields or to
    // `tcpHost` and `tcpPort`, depending on link and connect mode. Fields the record says nothing
    // about are left out instead of being returned empty. This covers the Wi-Fi pair, which
    // `toRecord` blanks for other links.
    fromRecord(record) {
      const { host, port, wifiSsid, wifiPass } = record
      const link = roverLinkOf(record.datalink)
      // Whatever is not exactly 'TCP Client' becomes 'NTRIP', so the result is one of the two
      // modes that the choice row offers.
      const connectMode = record.connectMode === 'TCP Client' ? 'TCP Client' : 'NTRIP'
      return {
        link,
        connectMode,
        cutoff: record.cutoff,
        recordRaw: record.recordRaw,
        netMode: record.netMode,
        ...savedRadio(record),
        baud: record.baud,
        ...(usesCaster({ link, connectMode }) ? casterFromStore(record) : {}),
        ...(link === 'phoneInternet' && connectMode === 'TCP Client' ? { tcpHost: host, tcpPort: port } : {}),
        ...(wifiSsid === '' ? {} : { wifiSsid, wifiPass }),
      }
    },
    summary: roverSummary,
    correct: withReceiverWifi,
    learned: ['wifiSsid', 'wifiPass'],
  },
}

/**
 * Returns the first problem found, together with the row where it belongs, or undefined when the
 * form may go on. This and `roverSections` must stay function declarations: `dottedRoverForm`
 * reads both names while the module loads, when a `const` further down would not be initialised
 * yet.
 */
function roverProblem(values: DottedRoverValues): RowProblem | undefined {
  if (values.link === 'internalRadio') return ownFrequencyProblem(values)
  // What this device fetches by itself can be set up later.
  if (values.link !== 'deviceInternet') return undefined
  // Tested before the fuller caster check so that an empty form gets the hint to choose a profile.
  // A host made only of spaces counts as empty.
  if (values.host.trim() === '') {
    return { row: 'host', text: tr('Choose an NTRIP profile first', 'ابتدا یک پروفایل NTRIP انتخاب کنید') }
  }
  // The problem is put at the host row whichever caster field caused it.
  const text = receiverCasterProblem(values)
  return text === undefined ? undefined : { row: 'host', text }
}

const keptInApp = tr('Kept in the app, not sent', 'در برنامه می‌ماند و ارسال نمی‌شود')

/**
 * The first two sections stay the same for each link; the rest comes from `linkSections` and
 * changes as soon as another link is chosen. Rows may be `false`, which is how the age limit stays
 * away until aRTK is switched on.
 */
function roverSections(
  values: DottedRoverValues,
  control: FormControl<DottedRoverValues>,
): (Section<DottedRoverValues> | false)[] {
  return [
    {
      rows: [
        { kind: 'value', key: 'mode', title: tr('Work mode', 'حالت کاری'), value: tr('Rover', 'روور') },
        cutoffRow,
        ...rawDataRows(values),
        { kind: 'switch', key: 'artk', title: tr('Enable aRTK', 'فعال‌سازی aRTK'), subtitle: keptInApp },
        values.artk && {
          kind: 'choice',
          key: 'artkAge',
          title: tr('aRTK Age Limit', 'حد عمر aRTK'),
          subtitle: keptInApp,
          choices: [5, 10, 20, 30, 60, 120],
          label: secondsText,
        },
      ],
    },
    {
      rows: [
        {
          kind: 'choice',
          key: 'link',
          title: tr('Data link', 'لینک داده'),
          choices: offeredRoverLinks(dottedWord('DEVICE.AVAILABLE_DATALINK'), roverLinkCode(values.link)),
          label: roverLinkText,
        },
      ],
    },
    ...linkSections(values, control),
  ]
}

const secondsText = (seconds: number): Text => tr(`${seconds} s`, `${seconds} ثانیه`)

/**
 * Only the rows of the chosen link are built, but values entered for another link stay in the form
 * and return when that link is chosen again. A link without a case adds no section.
 */
function linkSections(
  values: DottedRoverValues,
  control: FormControl<DottedRoverValues>,
): (Section<DottedRoverValues> | false)[] {
  switch (values.link) {
    case 'deviceInternet':
      return [
        {
          title: tr('Network Settings', 'تنظیمات شبکه'),
          notice: values.netMode === 'GPRS' ? receiverSimNotice(simAdvice) : undefined,
          rows: networkRows(values),
        },
        ...casterSections(values, control, 'deviceInternet'),
        {
          title: tr('Connect Options', 'گزینه‌های اتصال'),
          rows: [
            {
              kind: 'choice',
              key: 'gga',
              title: tr('GGA Upload Interval', 'فاصله ارسال GGA'),
              choices: [0, 1, 5, 10, 30, 60],
              // Zero is an ordinary entry of the choices, so it is caught here; otherwise it would
              // read as "0 s".
              label: (seconds) => (seconds === 0 ? tr('Off', 'خاموش') : secondsText(seconds)),
            },
            {
              kind: 'switch',
              key: 'autoConnect',
              title: tr('Auto connect to network', 'اتصال خودکار به شبکه'),
            },
          ],
          content: (
            <SectionCard>
              <SettingSwitchRow
                settingKey="rover_phone_access"
                title={tr('Phone internet access', 'دسترسی به اینترنت گوشی')}
                subtitle={keptInApp}
              />
            </SectionCard>
          ),
        },
      ]
    case 'phoneInternet': {
      // Decides both which server section shows and what the link card is told. The card's `adopt`
      // passes no saved configuration, so a changed TCP address is taken over as a typed one and
      // not as a named profile.
      const viaTcp = values.connectMode === 'TCP Client'
      return [
        {
          rows: [
            {
              kind: 'choice',
              key: 'connectMode',
              title: tr('Connect mode', 'روش اتصال'),
              choices: ['NTRIP', 'TCP Client'],
              label: asIs,
            },
          ],
        },
        ...(viaTcp ? [tcpServerSection(values, control)] : casterSections(values, control, 'phoneInternet')),
        {
          content: (
            <SectionCard>
              <SettingSwitchRow
                settingKey="rover_net_auto_connect"
                title={tr('Auto connect to network', 'اتصال خودکار به شبکه')}
              />
            </SectionCard>
          ),
        },
        { content: <CorrectionLinkCard viaTcp={viaTcp} adopt={() => adoptRoverServer(values)} /> },
      ]
    }
    case 'internalRadio':
      return [
        {
          title: tr('Radio Settings', 'تنظیمات رادیو'),
          rows: radioRows(values, control, frequencyTableQuestion),
        },
      ]
    case 'externalRadio':
      return [{ rows: [baudRow] }, { notice: { text: externalRadioText } }]
    case 'none':
      return [{ notice: { text: noCorrectionsText } }]
    default:
      return []
  }
}

const simAdvice = tr(
  "Check the SIM card in the receiver's slot, or use Phone Internet to send corrections from this phone instead.",
  'سیم‌کارت داخل شیار گیرنده را بررسی کنید، یا از «اینترنت گوشی» استفاده کنید تا تصحیحات از همین گوشی ارسال شود.',
)
/**
 * Works from the saved record alone, not from the form, and lists only what matters for the
 * record's link.
 */
function roverSummary(record: EsuRoverProfile): [Text, Text][] {
  const { netMode, freq } = record
  const link = roverLinkOf(record.datalink)
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), tr('Rover', 'روور')],
    [tr('Data link', 'لینک داده'), roverLinkText(link)],
  ]
  if (link === 'deviceInternet' || link === 'phoneInternet') {
    // For the makers' caster the address and user are left out and only the mount point below is
    // listed.
    if (!isMakersCaster(record)) {
      rows.push(
        ['IP', record.host],
        [tr('Port', 'پورت'), record.port],
        [tr('User', 'نام کاربری'), record.user],
      )
    }
    rows.push([tr('MountPoint', 'مانت‌پوینت'), record.mountpoint])
  }
  if (link === 'deviceInternet') {
    rows.push([tr('Network', 'شبکه'), networkTexts[netMode]])
    if (netMode === 'WIFI') rows.push([tr('WIFI SSID', 'نام وای‌فای'), record.wifiSsid])
  }
  // A frequency of 0 stands for none and is left blank; others get three decimals, so 450.5 reads
  // as "450.500".
  if (link === 'internalRadio') {
    rows.push(
      [tr('Channel', 'کانال'), String(record.channel)],
      [tr('Frequency', 'فرکانس'), freq === 0 ? '' : freq.toFixed(3)],
      [tr('Protocol', 'پروتکل'), record.protocolLabel],
    )
  }
  if (link === 'externalRadio') rows.push([tr('Baud Rate', 'نرخ باود'), String(record.baud)])
  return rows
}
