/*
 * Deletes, imports and exports layers of the feature library, asking the user wherever something
 * could be lost. An import goes from the picked file through its text to a list of layers, which
 * is compared with the library, cleared with the user and then saved in one replacement. Deleting
 * also has to settle an unfinished feature on the layer. Failures to pick, read or write a file
 * end in a message here and are not passed on to the caller.
 */
import { showConfirmDialog, showOptionPickerSheet } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { showMessage } from '../../app/messages.ts'
import { readPickedFileAsText } from '../../app/textFiles.ts'
import { joinTexts, type Text, textNow, tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { pickFile } from '../../platform/fileExchange.ts'
import { ownFolderExportPath } from '../../project/export/exportFiles.ts'
import { changeGisLibrary, gisLayerLibrary } from '../layerLibrary.ts'
import { type GisLayer, gisLayerDisplayName } from '../layers.ts'
import { mayGiveUpSketch } from '../sketch.ts'
import { dataDictionaryText } from './dataDictionary.ts'
import { checkTypeMayChange } from './layerChanges.ts'
import { gisLibraryToJson, isSameLayer, readGisLibrary, replacingLayer } from './libraryFile.ts'

/** What the library's page does, with the questions that come before it and the messages after. */

/** `featureCount` is undefined when nobody knows. */
export async function confirmAndDeleteLayer(
  layer: GisLayer,
  featureCount: number | undefined,
): Promise<void> {
  // Added straight after the question, hence the leading spaces. With a known count of 0 there is
  // nothing to reassure about, and the text ends with the question.
  const stay =
    featureCount === undefined
      ? tr(' Features already collected stay in the project.', ' عارضه‌های برداشت‌شده در پروژه باقی می‌مانند.')
      : featureCount > 0
        ? tr(
            ` The ${featureCount} feature(s) already collected stay in the project.`,
            ` ${featureCount} عارضه برداشت‌شده در پروژه باقی می‌ماند.`,
          )
        : ''
  const confirmed = await showConfirmDialog({
    title: tr('Delete layer?', 'لایه حذف شود؟'),
    text: joinTexts(
      tr('Remove "', '«'),
      gisLayerDisplayName(layer),
      tr('" from the feature library?', '» از کتابخانه عوارض حذف شود؟'),
      stay,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  // The second question comes only after the first is confirmed, and only if the unfinished
  // feature is on this layer. It must be settled before the deletion: a sketch still on the disk
  // would bring its layer back into the library at the next loadGisSketch.
  if (!confirmed || !(await mayGiveUpSketch(layer.id))) return
  await changeGisLibrary(() => gisLayerLibrary.delete(layer.id))
}

export async function importLibraryFile(): Promise<void> {
  let file: File | undefined
  try {
    file = await pickFile('.json,application/json')
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`File picker failed: ${reason}`, `انتخابگر فایل با خطا مواجه شد: ${reason}`), {
      kind: 'error',
    })
    return
  }
  // Nothing was picked, so there is nothing to report.
  if (!file) return
  let text: string
  try {
    text = await readPickedFileAsText(file)
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Could not read file: ${reason}`, `خواندن فایل ممکن نشد: ${reason}`), { kind: 'error' })
    return
  }
  const layers = readGisLibrary(text)
  // An empty list is a library too: it goes on and ends with the message that no layers were
  // imported.
  if (layers) await importLayers(layers)
  else
    showMessage(tr('That file is not a feature library', 'این فایل کتابخانه عوارض نیست'), { kind: 'error' })
}

/**
 * Takes layers into the library and says how many. Asks before it changes one that is there; undefined when the user
 * thought better of it, or it was not saved.
 */
export async function importLayers(read: readonly GisLayer[]): Promise<number | undefined> {
  // The library's own records that the file has under the same id but with other content. Times
  // and earlier names don't count as a difference, so a layer differing only in these raises no
  // question.
  const changed = gisLayerLibrary.records.filter((known) => {
    const layer = read.find(({ id }) => id === known.id)
    return layer && !isSameLayer(known, layer)
  })
  // Three answers: true replaces, false leaves these layers alone but still takes the others, and
  // undefined ends the import. Without a conflict it is true and nothing is asked.
  const mayReplace = changed.length === 0 || (await askToReplace(changed))
  if (mayReplace === undefined) return undefined

  const notes: Text[] = []
  const taken: GisLayer[] = []
  for (const layer of read) {
    const known = gisLayerLibrary.find(layer.id)
    if (known && changed.includes(known)) {
      if (!mayReplace) continue
      try {
        // Only another geometry endangers stored features. The check throws, and the catch below
        // turns that into a note, so one refused layer doesn't cost the rest of the import.
        if (known.type !== layer.type) await checkTypeMayChange(known.id)
      } catch (error) {
        const stays = tr(' stays as it is: ', ' تغییر نکرد: ')
        // Every note begins with a line break, so it stands below the count of imported layers.
        notes.push(joinTexts('\n', gisLayerDisplayName(known), stays, failureReason(error)))
        continue
      }
    }
    // Known layers that look the same pass through here as well and are counted: the file may
    // bring earlier field names, which are merged with those of the library.
    taken.push(known ? replacingLayer(known, layer) : layer)
  }
  if (taken.length > 0) {
    // The later entry of an id wins but keeps the earlier one's place: A, B in the library with B,
    // C taken gives A, the new B, C.
    const records = new Map([...gisLayerLibrary.records, ...taken].map((layer) => [layer.id, layer]))
    const all = [...records.values()]
    // A library without an active layer gets its first one; there is at least one, since something
    // was taken.
    const activeId = gisLayerLibrary.activeId || all[0].id
    // All layers are saved together, so no count is announced unless that succeeded.
    if (!(await changeGisLibrary(() => gisLayerLibrary.replaceAll(all, activeId)))) return undefined
  }
  // A refused layer makes the message neutral even if others were taken, and gives it 8 seconds so
  // that the reasons can be read.
  showMessage(joinTexts(importedText(taken.length), ...notes), {
    kind: taken.length > 0 && notes.length === 0 ? 'success' : 'info',
    durationMs: notes.length > 0 ? 8000 : undefined,
  })
  return taken.length
}

function importedText(count: number): Text {
  if (count === 0) return tr('No layers imported', 'لایه‌ای وارد نشد')
  return count === 1
    ? tr('1 layer imported', '۱ لایه وارد شد')
    : tr(`${count} layers imported`, `${count} لایه وارد شد`)
}

/**
 * Puts one question for all the differing layers and names them in the note of the first choice.
 * The values are the answers importLayers acts on; undefined means that none was chosen.
 */
function askToReplace(layers: readonly GisLayer[]): Promise<boolean | undefined> {
  const names = layers.map((layer) => textNow(gisLayerDisplayName(layer))).join(', ')
  return showOptionPickerSheet({
    title: tr('These layers look different in your library', 'این لایه‌ها در کتابخانه شما متفاوت‌اند'),
    options: [
      { value: false, label: tr('Keep mine', 'لایه‌های خودم بمانند'), note: names },
      {
        value: true,
        label: tr('Replace them', 'جایگزین شوند'),
        note: tr('Your changes to them are lost', 'تغییرات شما در آن‌ها از بین می‌رود'),
      },
    ],
  })
}

const EXPORT = tr('Export', 'خروجی داده')

/** Writes the whole library for other devices or programs; answers the path of the file. */
export async function exportLibrary(): Promise<string | undefined> {
  const layers = gisLayerLibrary.records
  // The caller gets undefined here, after a closed sheet and after a failed write alike; a path
  // means that the file was written.
  if (layers.length === 0) {
    showMessage(tr('No layers yet', 'هنوز لایه‌ای وجود ندارد'))
    return undefined
  }
  const format = await showOptionPickerSheet({
    title: EXPORT,
    options: [
      { value: 'gdd', label: tr('Data dictionary (.GDD)', 'دیکشنری داده (.GDD)') },
      { value: 'json', label: tr('Orvane library (.json)', 'کتابخانه Orvane (.json)') },
    ],
    current: 'gdd',
  })
  if (!format) return undefined
  // The chosen value doubles as the file's extension.
  const path = ownFolderExportPath('gis_library', `gis_feature_library.${format}`)
  // The JSON form can be read back by readGisLibrary.
  const content = format === 'gdd' ? dataDictionaryText(layers) : gisLibraryToJson(layers)
  try {
    await callEngine('files', 'write', { path, content })
    return path
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Export failed: ${reason}`, `خروجی گرفتن ناموفق بود: ${reason}`), { kind: 'error' })
    return undefined
  }
}
