import { showConfirmDialog } from '../app/dialogs.ts'
import { failureReason } from '../app/failureReason.ts'
import { showMessage } from '../app/messages.ts'
import { openScreen } from '../app/navigation.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import {
  equalNameNote,
  storeFailureText,
  storeMeasuredPoint,
  surveyPointList,
} from '../project/pointStore.ts'
import { executeInProject } from '../project/projectDatabase.ts'
import { projectList } from '../project/projectList.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { type MeanPosition, meanOfEpochs } from '../survey/epochMean.ts'
import { movedNote } from '../survey/epochSpread.ts'
import type {
  Collection,
  MarkerExchange,
  MeasureAction,
  PointMeasureController,
} from '../survey/measurementController.ts'
import { nextNumericPointNames } from '../survey/nextPoint.ts'
import { buildPointQualityRecord, epochQuality, type PointQuality } from '../survey/pointRecord.ts'
import { ppkMarkerOf } from '../survey/ppk/ppkMarker.ts'
import { noEpochReason, openReceiverMeasurement } from '../survey/receiverMeasurement.ts'
import { currentSurveyMode } from '../survey/surveyMode.ts'
import { giveFeedback } from '../survey/surveySounds.ts'
import { buildSurveyToleranceGates, type ToleranceCheckItem } from '../survey/toleranceGates.ts'
import type { PointSurveyMode } from '../survey/toleranceTable.ts'
import { featureNotSavedText, storedAttributeText } from './attributeForm.ts'
import { withAttributeValues } from './attributeValues.ts'
import { nextFeatureNameForLayer, proposedValues } from './autoValues.ts'
import {
  readGisAverageCount,
  readGisCollectInterval,
  readGisHardBlock,
  readGisPromptAttributes,
  readGisSaveToPoints,
} from './collectionSettings.ts'
import { collectedFeaturesListed, collectedGisFeatures, type NewGisFeature } from './featureStore.ts'
import { rememberLastAttributeValues } from './layerLibrary.ts'
import { type GisLayer, minimumVertices } from './layers.ts'
import {
  addSketchVertex,
  collectingLayer,
  gisSketch,
  keepSketchForm,
  newVertexKey,
  storeSketch,
  undoSketchVertex,
} from './sketch.ts'
import { vertexOf } from './vertexRecord.ts'

/** The record button's work and what is done with the feature, on the open map page. */
export interface GisCollection {
  state: PointMeasureController['state']
  /** A feature is being finished: nothing else happens to it. */
  isFinishing: ValueHolder<boolean>
  /** Nothing is being measured or finished. */
  isIdle(): boolean
  record(): Promise<void>
  undo(): Promise<void>
  finish(): Promise<void>
  close(): void
}

/** A measured position with all that belongs to it. */
interface Observation extends MeanPosition {
  epochs: readonly PositionEpoch[]
  antennaHeightM: number
  quality: PointQuality
}

/** Asks about failing tolerances; where nothing may be stored outside them, it only tells. */
type AskAboutGates = (gates: readonly ToleranceCheckItem[], mayStore: boolean) => Promise<boolean>

export function openGisCollection(askAboutGates: AskAboutGates, pickLayer: () => void): GisCollection {
  const isFinishing = new ValueHolder(false)
  // A vertex belongs to the mode, the layer and the project in which it was begun.
  let mode: PointSurveyMode = 'quick'
  let layer: GisLayer | undefined
  let projectId = ''
  let action: MeasureAction | undefined
  let isClosed = false
  const { controller, close } = openReceiverMeasurement({
    gates: () => buildSurveyToleranceGates(mode),
    acceptFailing: (gates) => askAboutGates(gates, !readGisHardBlock()),
    finish: finishVertex,
  })
  const isIdle = () => ['idle', 'stored'].includes(controller.state.value.phase) && !isFinishing.value

  async function finishVertex({ epochs, marker, marked }: Collection): Promise<boolean> {
    const last = epochs.at(-1)
    // Before anything is awaited: the receiver tells of later epochs soon.
    const observation = last && {
      ...meanOfEpochs(epochs),
      epochs,
      antennaHeightM: last.antennaHeightM,
      quality: epochQuality(last),
    }
    if (!observation) return tellNotRecorded(joinTexts(noPosition, ': ', noEpochReason()))
    if (!(await marked)) return tellNotRecorded(markerLost)
    return takeVertex(observation, marker?.name)
  }

  /** Adds a vertex and goes on as its layer wants; true once it is on the disk. */
  async function takeVertex(observation: Observation, markerName?: string): Promise<boolean> {
    if (!layer || projectId !== gisSketch.value.projectId || projectId !== projectList.activeId)
      return tellNotRecorded(otherProject)
    if (!(await keepVertex(layer, observation, markerName))) return false
    // Where the page has closed meanwhile, the feature waits for its next opening.
    if (layer.type === 'point' && !isClosed) void finish()
    return true
  }

  async function observeOnTopoPage(): Promise<void> {
    const observed = await openScreen('topoPoint', { pickMode: true, withinLimits: readGisHardBlock() })
    if (observed) await takeVertex(observed)
  }

  function measureAction(): MeasureAction {
    if (mode === 'topo') return { kind: 'page', open: observeOnTopoPage }
    const count = {
      kind: 'count',
      total: readGisAverageCount(),
      intervalMs: 1000 * readGisCollectInterval(),
    } as const
    return mode === 'ppk' && layer ? { ...count, marker: vertexMarker(layer) } : count
  }

  async function finish(): Promise<void> {
    if (isFinishing.value) return
    isFinishing.value = true
    try {
      await finishGisFeature()
    } finally {
      isFinishing.value = false
    }
  }

  return {
    state: controller.state,
    isFinishing,
    isIdle,
    async record() {
      if (isFinishing.value) return
      if (controller.state.value.phase === 'idle') {
        layer = collectingLayer()
        mode = currentSurveyMode.value
        projectId = projectList.activeId
        if (!layer) {
          pickLayer()
          return
        }
        action = measureAction()
      }
      if (action) await controller.press(action)
    },
    async undo() {
      if (!isIdle()) return
      try {
        await undoSketchVertex()
      } catch (error) {
        const reason = failureReason(error)
        showMessage(tr(`The point is still there: ${reason}`, `نقطه هنوز باقی است: ${reason}`), {
          kind: 'error',
        })
      }
    },
    async finish() {
      if (isIdle()) await finish()
    },
    close() {
      isClosed = true
      close()
    },
  }
}

const noPosition = tr('No position — nothing to record', 'موقعیتی وجود ندارد')
const markerLost = tr(
  'PPK marker refused by the receiver — vertex not recorded',
  'گیرنده نشانه PPK را نپذیرفت — رأس ثبت نشد',
)
const otherProject = tr(
  'Nothing recorded: the project was changed meanwhile',
  'چیزی ثبت نشد: در این میان پروژه عوض شد',
)

function tellNotRecorded(reason: Text): false {
  giveFeedback('warning')
  showMessage(reason, {
    kind: 'error',
    atTop: true,
    durationMs: 8000,
  })
  return false
}

/** Stores a vertex, and a point of the project where that is wanted. The surveyor decides as long as that fails. */
async function keepVertex(layer: GisLayer, observation: Observation, markerName = ''): Promise<boolean> {
  const { antennaHeightM, quality, epochs } = observation
  const vertex = { ...vertexOf(observation, antennaHeightM, quality), key: newVertexKey(), pt: markerName }
  const pointNote = readGisSaveToPoints() ? await keepPoint() : ''

  /** Answers what is to be told of it, behind "Recorded". */
  async function keepPoint(): Promise<Text> {
    const name = markerName || nextNumericPointNames(1)[0]
    const point = { ...observation, name, code: layer.name.trim(), type: 'GIS' } as const
    const result = await storeMeasuredPoint(buildPointQualityRecord(point, quality))
    if (result.kind !== 'stored') return joinTexts('. ', storeFailureText(result))
    vertex.pt = result.entry.name
    return equalNameNote(result.entry)
  }

  for (;;) {
    try {
      await addSketchVertex(layer, vertex)
      break
    } catch (error) {
      giveFeedback('warning')
      const again = await showConfirmDialog({
        title: tr('The point is not stored', 'نقطه ذخیره نشده است'),
        text: failureReason(error),
        confirm: tr('Try again', 'تلاش دوباره'),
        cancel: tr('Discard point', 'دور انداختن نقطه'),
      })
      if (!again) return false
    }
  }
  const moved = movedNote(epochs, observation)
  const isGood = moved === '' && pointNote === ''
  giveFeedback(isGood ? 'success' : 'warning')
  if (!isGood) {
    showMessage(joinTexts(tr('Recorded', 'ثبت شد'), moved, pointNote), {
      atTop: true,
      durationMs: 8000,
    })
  }
  return true
}

/** Receivers take these letters for the end of a name. */
function markerText(text: string): string {
  return text.trim().replace(/[,*|\p{Cc}]/gu, '_')
}

/** The marker of one vertex. Each time that it is opened, the raw data gets a name that it does not have yet. */
function vertexMarker(layer: GisLayer): MarkerExchange {
  const code = markerText(layer.name)
  let marker = ppkMarkerOf('', code)
  return {
    get name() {
      return marker.name
    },
    code,
    async open() {
      try {
        marker = ppkMarkerOf(await newMarkerName(layer), code)
      } catch (error) {
        return tellNotRecorded(joinTexts(tr('Nothing recorded: ', 'چیزی ثبت نشد: '), failureReason(error)))
      }
      return marker.open()
    },
    close: (keep) => marker.close(keep),
  }
}

/** "Pipe4_3" for the third vertex of Pipe4, or the next number that neither raw data nor a point of the project has. */
async function newMarkerName(layer: GisLayer): Promise<string> {
  await featuresListed()
  const feature = markerText(nextFeatureNameForLayer(layer, collectedGisFeatures.value))
  const points = new Set(surveyPointList.value.map(({ name }) => name))
  for (let number = gisSketch.value.vertices.length + 1; ; number++) {
    const name = `${feature}_${number}`
    if (points.has(name)) continue
    const sql = 'INSERT OR IGNORE INTO gis_markers (name) VALUES (?)'
    const { changes } = await executeInProject(projectList.active?.name ?? '', [{ sql, rows: [[name]] }])
    if (changes[0] === 1) return name
  }
}

/** Names count on from all features; where those can't be read, from none. */
function featuresListed(): Promise<void> {
  return collectedFeaturesListed().catch(() => undefined)
}

/** Makes a feature of the collected vertices; they stay until it is stored. */
async function finishGisFeature(): Promise<void> {
  const layer = collectingLayer()
  if (!layer) return
  const { vertices, form } = gisSketch.value
  const least = minimumVertices[layer.type]
  if (vertices.length < least) {
    showMessage(
      least === 1
        ? tr('Record at least 1 point', 'حداقل ۱ نقطه برداشت کنید')
        : tr(`Record at least ${least} points`, `حداقل ${least} نقطه برداشت کنید`),
    )
    return
  }
  await featuresListed()
  const date = Date.now()
  const proposed = proposedValues(layer, vertices, date)
  const proposedName = nextFeatureNameForLayer(layer, collectedGisFeatures.value)
  const store = (name: string, values: ReadonlyMap<string, string>) =>
    storeFinishedFeature(layer, {
      layerId: layer.id,
      layerName: layer.name,
      type: layer.type,
      name,
      color: layer.color,
      date,
      attributes: withAttributeValues({}, layer, values),
      vertices,
    })
  if (readGisPromptAttributes()) {
    const typed = layer.fields.flatMap(({ id, default_mode }) =>
      // What is measured follows the vertices, which may have changed since.
      form?.values[id] === undefined || default_mode === 'auto' ? [] : [[id, form.values[id]] as const],
    )
    await openScreen('gisAttributeForm', {
      layer,
      vertices,
      name: form?.name ?? proposedName,
      values: new Map([...proposed, ...typed]),
      save: store,
      keep: keepSketchForm,
    })
    return
  }
  try {
    const texts = layer.fields.map((field) => {
      return [field.id, storedAttributeText(field, proposed.get(field.id) ?? '')] as const
    })
    await store(proposedName, new Map(texts))
  } catch (error) {
    showMessage(featureNotSavedText(error), { kind: 'error', durationMs: 8000 })
  }
}

/** Stores the feature of the collected vertices and says so; throws with the reason when it is not on the disk. */
async function storeFinishedFeature(layer: GisLayer, feature: NewGisFeature): Promise<void> {
  const { name, attributes } = await storeSketch(feature)
  showMessage(tr(`${name} saved`, `${name} ذخیره شد`), { kind: 'success', atTop: true })
  await rememberLastAttributeValues(layer, attributes)
}
