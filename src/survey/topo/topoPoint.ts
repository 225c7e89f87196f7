import { showMessage } from '../../app/messages.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { type SurveyPointListEntry, surveyPointList } from '../../project/pointStore.ts'
import { projectList } from '../../project/projectList.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { epochs, type PositionEpoch } from '../../receiver/link/epochs.ts'
import { isOfMomentSince } from '../../receiver/link/linkDelay.ts'
import { deviceStateNumber, watchLiveValue } from '../../receiver/link/liveData.ts'
import { type MeanPosition, meanOfEpochs } from '../epochMean.ts'
import { movedNote } from '../epochSpread.ts'
import { epochsOnPresentPole } from '../occupation/epochOnPole.ts'
import { readOccupationEpochs } from '../occupation/occupationSettings.ts'
import { PointKeeper } from '../occupation/pointKeeper.ts'
import { filePointPhotos } from '../photos/filePhotos.ts'
import { buildPointQualityRecord, epochQuality, type PointQuality, readPointQuality } from '../pointRecord.ts'
import { receiverObstacle, watchReceiverObstacle } from '../receiverObstacle.ts'
import { giveFeedback } from '../surveySounds.ts'
import { tiltObstacle } from '../tilt/tiltObstacle.ts'
import { buildSurveyToleranceGates, failingGates } from '../toleranceGates.ts'

/** What the page shows of the receiver, beside the mean. */
export interface ReceiverView {
  fixQuality: number | undefined
  satellitesUsed: number | undefined
  satellitesTracked: number | undefined
  hrmsM: number | undefined
  vrmsM: number | undefined
  correctionAgeS: number | undefined
  /** In ms since 1970. */
  timeMs: number | undefined
  quality: PointQuality
}

export interface TopoPointState {
  /** All with the heights of the present pole. */
  epochs: readonly PositionEpoch[]
  isDone: boolean
  /** Of now; of the last epoch's moment once it is done. */
  receiver: ReceiverView
  /** Why the receiver's epochs do not count. */
  obstacle?: Text
}

/** A position that was observed for another page, with what belongs to it. */
export interface ObservedPosition extends MeanPosition {
  epochs: readonly PositionEpoch[]
  antennaHeightM: number
  quality: PointQuality
}

/**
 * Averages a number of epochs, whatever their quality; the surveyor sees it and decides. Where nothing may be stored
 * outside the tolerances, epochs count only within them.
 */
export class TopoPointMeasurement {
  readonly #withinLimits: boolean
  readonly #sinceMs = performance.now()
  readonly target = readOccupationEpochs()
  /** The last point before this one. */
  readonly reference: LatLon | undefined = surveyPointList.value.at(-1)
  readonly state = new ValueHolder<TopoPointState>({
    epochs: [],
    isDone: false,
    receiver: readReceiverView(),
    obstacle: receiverObstacle(),
  })
  /** Photos that wait for their point to be stored. */
  readonly photos = new ValueHolder<readonly Blob[]>([])
  readonly keeper = new PointKeeper()
  readonly #stopListening = [
    epochs.listen((epoch) => this.#epoch(epoch)),
    ...Object.values(viewKeys).map((key) =>
      watchLiveValue(key, () => this.#change({ receiver: readReceiverView() })),
    ),
    watchReceiverObstacle(() => this.#change({ obstacle: receiverObstacle() })),
  ]
  readonly #stopFollowingPole = currentAntennaHeight.addListener(() => this.#followPole())

  /** When the last epoch was counted. */
  #measured: ReceiverView | undefined

  constructor({ withinLimits = false } = {}) {
    this.#withinLimits = withinLimits
  }

  /** Ends collecting with what there is. */
  stop(): void {
    this.#endEpochs()
    this.#change({ isDone: true, obstacle: undefined, receiver: this.#measured ?? readReceiverView() })
    giveFeedback('warning')
  }

  /** To be called when the page closes. */
  close(): void {
    this.#endEpochs()
    this.#stopFollowingPole()
  }

  /** The result for whoever only wants a position; undefined, with a message, when there is none. */
  observed(): ObservedPosition | undefined {
    const { epochs, receiver } = this.state.value
    if (epochs.length > 0) {
      const antennaHeightM = currentAntennaHeight.value
      return { ...meanOfEpochs(epochs), epochs, antennaHeightM, quality: receiver.quality }
    }
    showMessage(
      tr('No epochs collected — nothing to save.', 'هیچ اپکی جمع‌آوری نشد — چیزی برای ذخیره وجود ندارد.'),
      { kind: 'error' },
    )
  }

  /** Stores the point with its photos; true once all is on the disk. */
  async save(name: string, code: string): Promise<boolean> {
    const observed = this.observed()
    if (!observed) return false
    const point = { ...observed, name: name.trim(), code: code.trim(), type: 'SURVEY' } as const
    const row = buildPointQualityRecord(point, observed.quality)
    const warning = movedNote(observed.epochs, observed)
    return this.keeper.save(row, warning, (entry) => this.#filePhotos(entry))
  }

  async #filePhotos({ name }: SurveyPointListEntry): Promise<Text | undefined> {
    const project = projectList.active
    if (project) this.photos.value = await filePointPhotos(project.name, name, this.photos.value)
    const left = this.photos.value.length
    if (left === 0) return undefined
    return tr(`${left} photo(s) could not be saved to the project.`, `${left} عکس در پروژه ذخیره نشد.`)
  }

  #endEpochs(): void {
    for (const stop of this.#stopListening.splice(0)) stop()
  }

  #epoch(epoch: PositionEpoch): void {
    if (!isOfMomentSince(this.#sinceMs)) return
    const receiver = { ...readReceiverView(), quality: epochQuality(epoch) }
    const obstacle = tiltObstacle(epoch, this.state.value.epochs) ?? this.#limitObstacle()
    if (obstacle) {
      this.#change({ obstacle, receiver })
      return
    }
    this.#measured = receiver
    const epochs = [...this.state.value.epochs, epoch]
    this.#change({ epochs, obstacle, receiver })
    if (epochs.length >= this.target) this.stop()
  }

  #limitObstacle(): Text | undefined {
    const failing = this.#withinLimits ? failingGates(buildSurveyToleranceGates('topo')) : ''
    return failing === '' ? undefined : joinTexts(tr('Waiting for ', 'در انتظار '), failing)
  }

  #followPole(): void {
    const { epochs, obstacle } = this.state.value
    const known = epochsOnPresentPole(epochs)
    this.#change({ epochs: known, obstacle: known.length < epochs.length ? otherPole : obstacle })
  }

  #change(changes: Partial<TopoPointState>): void {
    this.state.value = { ...this.state.value, ...changes }
  }
}

const otherPole = tr(
  'The antenna height was changed while the pole leaned. Measure this point again.',
  'ارتفاع آنتن هنگام کج بودن ژالون تغییر کرد. این نقطه را دوباره برداشت کنید.',
)

/** They change one after the other: an accuracy must not outlast its fix. */
const viewKeys = {
  fixQuality: 'ANY_fix_quality',
  satellitesUsed: 'n_sats',
  satellitesTracked: 'ANY_sats_tracked',
  hrmsM: 'ANY_hrms_m',
  vrmsM: 'ANY_vrms_m',
  correctionAgeS: 'ANY_dgps_age_s',
}

function readReceiverView(): ReceiverView {
  return {
    fixQuality: deviceStateNumber(viewKeys.fixQuality),
    satellitesUsed: deviceStateNumber(viewKeys.satellitesUsed),
    satellitesTracked: deviceStateNumber(viewKeys.satellitesTracked) ?? deviceStateNumber('ANY_sats_in_view'),
    hrmsM: deviceStateNumber(viewKeys.hrmsM),
    vrmsM: deviceStateNumber(viewKeys.vrmsM),
    correctionAgeS: deviceStateNumber(viewKeys.correctionAgeS),
    timeMs: deviceStateNumber('gnss_ts'),
    quality: readPointQuality(),
  }
}
