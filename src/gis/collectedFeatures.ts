/*
 * Takes features that are already stored back into use, for editing their attributes or for
 * staking them out. Both ways first load the vertices from the active project and stop when there
 * are none to work with. Editing also needs the feature's layer in the library, as its fields make
 * up the form; staking does without, since the feature carries its layer's name itself.
 */
import { failureReason } from '../app/failureReason.ts'
import { showMessage } from '../app/messages.ts'
import { openScreen } from '../app/navigation.ts'
import { joinTexts, tr } from '../app/texts.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { projectList } from '../project/projectList.ts'
import { storedFormValues } from './attributeForm.ts'
import { withAttributeValues } from './attributeValues.ts'
import { loadGisVertices, updateGisFeature } from './featureStore.ts'
import type { GisFeature, GisVertex } from './features.ts'
import { gisLayerLibrary } from './layerLibrary.ts'

/** The vertices with their heights; none, with a message, when they can't be read. */
async function readVertices(feature: GisFeature): Promise<GisVertex[] | undefined> {
  try {
    return (await loadGisVertices(projectList.active?.name ?? '', [feature])).get(feature.id)
  } catch (error) {
    const text = tr('Feature could not be read: ', 'عارضه خوانده نشد: ')
    showMessage(joinTexts(text, failureReason(error)), { kind: 'error' })
  }
}

/** Opens the form of a stored feature. */
export async function editCollectedFeature(feature: GisFeature): Promise<void> {
  const layer = gisLayerLibrary.find(feature.layerId)
  if (!layer) {
    const { layerName } = feature
    showMessage(
      tr(`The layer "${layerName}" is no longer in the library`, `لایه «${layerName}» دیگر در کتابخانه نیست`),
    )
    return
  }
  const vertices = await readVertices(feature)
  if (!vertices) return
  // The fields come from the library's layer as it is now, but the type from the feature, whose
  // vertices were collected for that type.
  await openScreen('gisAttributeForm', {
    layer: { ...layer, type: feature.type },
    vertices,
    name: feature.name,
    values: storedFormValues(layer, feature),
    // The stored attributes are the base on which the form's values are put, not an empty record
    // as for a new feature.
    save: (name, values) =>
      updateGisFeature(feature, name, withAttributeValues(feature.attributes, layer, values)),
  })
}

/** Leads to the feature's vertices, one after the other. */
export async function stakeGisFeature(feature: GisFeature): Promise<void> {
  const vertices = await readVertices(feature)
  // The first vertex becomes the target, so there must be one.
  if (!vertices || vertices.length === 0) return
  const points = stakeTargets(feature, vertices)
  await openScreen('pointStakeout', { target: points[0], points })
}

export function stakeTargets(
  { name, layerName }: Pick<GisFeature, 'name' | 'layerName'>,
  vertices: readonly GisVertex[],
): SurveyPointListEntry[] {
  // `elevation` takes the ellipsoidal height `he`, and `h` goes to `orthometricHeight`; swapping
  // them would shift the target's height. With three vertices "Pipe4" gives "Pipe4-1" to
  // "Pipe4-3"; a single vertex keeps the plain name.
  return vertices.map(({ latDeg, lonDeg, h, he }, index) => ({
    latDeg,
    lonDeg,
    name: vertices.length === 1 ? name : `${name}-${index + 1}`,
    code: layerName,
    elevation: he,
    orthometricHeight: h,
    comment: '',
  }))
}
