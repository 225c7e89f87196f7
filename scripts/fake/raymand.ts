/*
 * Decodes framed protobuf messages, applies them to one object of current settings and answers
 * with framed reports. Each second it also builds one large report from the position and those
 * same settings, so a changed antenna height, correction source or PPK rate shows in the next
 * epoch. A sync request in the incoming bytes brings out everything known, ahead of the answers to
 * the messages beside it. Settings carry the same field names in both directions, which lets one
 * list drive both taking them over and reporting them.
 */
import {
  create,
  fromBinary,
  isFieldSet,
  type MessageInitShape,
  toBinary,
  toJsonString,
} from '@bufbuild/protobuf'
import { wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { latin1 } from '../../src/receiver/protocols/lineFramer.ts'
import { nmeaPositionFields, nmeaTimeField } from '../../src/receiver/protocols/nmeaFields.ts'
import { raymandFrame, raymandFrameSplitter } from '../../src/receiver/protocols/raymand/frames.ts'
import {
  AntennaType,
  type ApiInput,
  ApiInputSchema,
  ApiOutputSchema,
  FirmwareError,
  GnssMode,
  GnssModuleType,
  ImuCompensationStatus,
  ImuModuleType,
  NavMode,
  NtripState,
  RadioModule,
  RadioOperationMode,
  RadioSpacing,
  RtcmSource,
  SatelliteSignalType,
  SatelliteSystem,
  SimModule,
  SimNetworkMode,
  SimPowerState,
} from '../../src/receiver/protocols/raymand/raymand_pb.ts'
import { place, placeAt } from './epoch.ts'
import type { FakeReceiver, Output } from './fakeReceiver.ts'

/**
 * Reports stay plain partial objects until frame() turns them into messages, so each part can fill
 * in just the fields it knows.
 */
type Report = MessageInitShape<typeof ApiOutputSchema>

/**
 * The position in this list serves as the band number in epoch(), where each further band is 3
 * weaker.
 */
const SIGNALS = [SatelliteSignalType.HEMIS_1, SatelliteSignalType.HEMIS_2, SatelliteSignalType.HEMIS_3]

/** Settings that the receiver takes over and reports back under the same name. */
const settings = [
  'gnssConfig',
  'radioConfig',
  'ntripCastersConfig',
  'outputStreamsConfig',
  'rtcmSourceConfig',
  'simConfig',
  'antennaParams',
  'ppkConfig',
  'linkType',
  'deleteOnLowStorage',
] as const

/** A Raymand rover with RTK fixed, tilt sensor, radio and modem. */
export function createReceiver(): FakeReceiver {
  // The same bytes can go to both describe and onCommand, so each has its own splitter; with a
  // shared one, every frame would enter the stream twice.
  const frames = raymandFrameSplitter()
  const described = raymandFrameSplitter()
  const stored = new Map([[1001, 'DISABLE']])
  let files = ['12342025060080000.bin', '12342025061093000.bin']
  let seconds = 0
  let recordedEpochs = 0
  // Kept per receiver, so that errors and system events are told on the first sync only.
  let faultsTold = false
  // Holds the settings as last taken over. Of the names in the settings list, linkType alone has
  // no starting value here.
  const current = create(ApiOutputSchema, {
    gnssConfig: {
      gnssMode: GnssMode.ROVER,
      tracking: { cutOffAngle: 10, maxDiffAge: 30, preferredDiffSource: 1 },
      rawObservationFrequency: 1,
    },
    radioConfig: {
      mode: RadioOperationMode.RX,
      frequencyRx: 434.8125,
      frequencyTx: 434.8125,
      spacing: RadioSpacing.RADIO_SPACING_1250,
      satelProtocol: 1,
    },
    ntripCastersConfig: {},
    outputStreamsConfig: {},
    rtcmSourceConfig: { source: RtcmSource.API },
    simConfig: { networkMode: SimNetworkMode.SIM_NETWORK_MODE_OFF },
    antennaParams: {
      antennaType: AntennaType.INTERNAL,
      levelArpHeight: 1.5,
      apcOffset: 0.0769,
      name: 'RMX1',
    },
    ppkConfig: {},
    deleteOnLowStorage: false,
  })

  // Makes a separate report for each name. It must run after the new values are assigned, or the
  // app would be told the old ones.
  const report = (names: readonly (typeof settings)[number][]): Report[] =>
    names.map((name) => ({ [name]: current[name] }))

  function everythingKnown(): Report[] {
    // The flag is read before it is raised: the first call still sees false and adds the faults,
    // later calls leave them out.
    const told = faultsTold
    faultsTold = true
    return [
      {
        deviceInfo: {
          serialNumber: 'RMR4-001234',
          partNumber: 'RM-00030',
          firmwareVersion: '2025.13',
          productionDate: '14040215',
          l1Offset: 0.0769,
          l2Offset: 0.0769,
          storageTotal: 32_000_000_000n,
          sdcardTotal: -1n,
          gnssModule: { moduleType: GnssModuleType.HEMIS, productName: 'Board 1', firmwareVersion: '6.1' },
          radioModule: RadioModule.SATEL,
          simModule: SimModule.SIM_4G,
          imuModule: { moduleType: ImuModuleType.HZMX },
        },
      },
      ...report(settings),
      ...(told
        ? []
        : [{ errors: [FirmwareError.EMPTY_MODIFIED_DATE], systemEvents: ['Battery pack was changed'] }]),
    ]
  }

  function answer(input: ApiInput): Report[] {
    // Presence in the message decides, so a setting that the app leaves out keeps its current
    // value.
    const changed = settings.filter((name) => isFieldSet(input, ApiInputSchema.field[name]))
    // A setting is replaced as a whole and not merged: fields missing from a new antennaParams
    // don't survive from the old one.
    for (const name of changed) Object.assign(current, { [name]: input[name] })
    const reports = report(changed)
    if (input.kvStorePut) stored.set(input.kvStorePut.key, input.kvStorePut.value)
    // A put and a get are both answered with the whole store. The put comes first, so its pair is
    // already among them.
    if (input.kvStorePut || input.kvStoreGet) {
      reports.push({ kvStore: { pairs: Object.fromEntries(stored) } })
    }
    // Each operation reports 100 percent, whether it deletes something or not. Names are kept
    // without their folder, while operations give the full path: ppk/12342025060080000.bin removes
    // 12342025060080000.bin.
    for (const { file, delete: deletes } of input.doLogFileOperations?.operations ?? []) {
      if (deletes) files = files.filter((name) => `ppk/${name}` !== file?.path)
      reports.push({ logFileOperationsStatus: { progress: 100 } })
    }
    // Comes after the operations, so a list asked for in the same message no longer shows the
    // deleted files.
    if (input.logFilesRequest || input.logFilesRequestPage) reports.push(fileList())
    if (input.imuStartCalibration) reports.push({ imuStatus: { calibrationProgress: 10 } })
    return reports
  }

  // Everything fits on one page, whichever page is asked for, and each file carries the moment of
  // the request as its time of change.
  function fileList(): Report {
    return {
      logFilesResponse: {
        request: { dir: 'ppk' },
        files: files.map((path) => ({ path, size: 2_500_000, lastModified: BigInt(Date.now()) })),
        pageTotal: 1,
        totalFiles: files.length,
      },
    }
  }

  // Must be called just once a second: it advances the uptime, the correction counts and, while
  // raw data is recorded, the epoch count.
  function epoch(): Report {
    seconds++
    const now = new Date()
    const { latDeg: latitude, lonDeg: longitude, heightM, geoidM } = placeAt(now)
    // Without antenna parameters both offsets are 0 and the mark coincides with the antenna. With
    // the starting values it lies 1.5 + 0.0769 = 1.5769 m lower.
    const { levelArpHeight = 0, apcOffset = 0 } = current.antennaParams ?? {}
    // The antenna is where it is; the mark below it follows from the pole's height.
    const mark = { latitude, longitude, height: heightM - levelArpHeight - apcOffset }
    // GGA gives the height above the geoid followed by the geoid separation, so the two add up to
    // heightM again. The last entry already contains commas and is joined as it is.
    const fields = [
      'GNGGA',
      nmeaTimeField(now.getTime()),
      ...nmeaPositionFields(latitude, longitude),
      `4,12,0.70,${(heightM - geoidM).toFixed(4)},M,${geoidM},M,1,0012`,
    ]
    // Of the 16 satellites the ones at index 3, 7, 11 and 15 are unused, which leaves 12, the
    // number in satsUsed and in GGA; keep the three in step. The PRNs run from 2 to 16 in steps of
    // two, once for each system. The survey mark's time is cut to the whole second.
    return {
      gga: wrapNmeaSentence(fields.join()),
      gnssStatus: {
        navMode: NavMode.RTK_FIX,
        hrms: 0.011,
        vrms: 0.016,
        pdop: 1.3,
        hdop: 0.7,
        vdop: 1.1,
        satsUsed: 12,
        diffAge: 1,
        diffFormat: 'RTCM3',
        baseId: 12,
        baseCoords: { latitude: place.latDeg + 0.01, longitude: place.lonDeg, height: place.heightM },
        satellites: Array.from({ length: 16 }, (_, i) => ({
          system: i < 8 ? SatelliteSystem.GPS : SatelliteSystem.GLONASS,
          prn: 2 + (i % 8) * 2,
          elevationAngle: 12 + i * 4,
          azimuth: (i * 67) % 360,
          used: i % 4 !== 3,
          signals: SIGNALS.map((signal, band) => ({ signal, cn0: 48 - band * 3 - (i % 5) })),
        })),
      },
      imuStatus: {
        attitudeInitialized: true,
        headingInitialized: true,
        compensationAvailable: true,
        compensationStatus: ImuCompensationStatus.AVAILABLE,
      },
      surveyMark: {
        unixMs: BigInt(Math.floor(now.getTime() / 1000) * 1000),
        coords: mark,
        coordsTilted: mark,
        tilt: { roll: 1.2, pitch: -0.8 },
      },
      deviceStatus: {
        temperature: 41.5,
        battery: 80,
        voltage: 7.9,
        current: -0.62,
        storageAvailable: 21_000_000_000n,
        cpuUsage: 23,
        memoryFree: 61,
        uptimeSecs: 3600 + seconds,
      },
      simStatus: modemStatus(),
      rtcmSourceStatus: corrections(),
      ppkStatus: (current.ppkConfig?.rate ?? 0) > 0 ? rawData() : undefined,
    }
  }

  // Any mode other than off counts as ready at once, with no state in between.
  function modemStatus(): Report['simStatus'] {
    const off = current.simConfig?.networkMode === SimNetworkMode.SIM_NETWORK_MODE_OFF
    if (off) return { powerState: SimPowerState.OFF }
    return { powerState: SimPowerState.READY, inserted: true, rssi: 21, accessTechnology: '"LTE"' }
  }

  /** The receiver's own caster connection; without a mount point the caster sends its list. */
  function corrections(): Report['rtcmSourceStatus'] {
    const { source, ntripProfile } = current.rtcmSourceConfig ?? {}
    // The epoch raises seconds before it asks for this, so the first report counts 1 of each
    // message.
    const rtcmCount = { 1006: seconds, 1074: seconds }
    if (source !== RtcmSource.NTRIP) return { rtcmCount }
    if (ntripProfile?.mount) return { rtcmCount, ntripState: NtripState.ESTABLISHED }
    return { ntripState: NtripState.SOURCETABLE, sourceTable: 'TEHRAN;KARAJ;QOM' }
  }

  // Called only while the PPK rate is above zero. The count is not reset when recording stops, so
  // it goes on where it was; after 10 epochs the size is 9000.
  function rawData(): Report['ppkStatus'] {
    recordedEpochs++
    return { filesize: BigInt(recordedEpochs * 900), markerEpochCount: recordedEpochs }
  }

  return {
    name: 'RAYMAND',
    onCommand(bytes) {
      const inputs = frames.push(bytes).map((payload) => fromBinary(ApiInputSchema, payload))
      // The sync text stands outside the framing, so it is looked for in the raw bytes. The
      // reports are built before the messages are applied and show the settings as they were until
      // then.
      const synced = latin1(bytes).includes('$SYNC') ? everythingKnown() : []
      // Framing comes last, with one frame for each report, so a message that changes two settings
      // is answered by two frames.
      return [...synced, ...inputs.flatMap(answer)].map(frame)
    },
    // Messages are named by their fields; what this receiver refuses it says nothing to.
    describe: (bytes) =>
      described
        .push(bytes)
        .map((payload) => toJsonString(ApiInputSchema, fromBinary(ApiInputSchema, payload)))
        .join(),
    everySecond: () => [frame(epoch())],
  }
}

function frame(report: Report): Output {
  return raymandFrame(toBinary(ApiOutputSchema, create(ApiOutputSchema, report)))
}
