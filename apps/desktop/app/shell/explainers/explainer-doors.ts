// What the rest of the shell can ask for an explainer: that it becomes a video file, or part of a page, as a picture or a
// recording can. Its code comes with the first wish.
import { createStore } from '../../core/store.ts';
import { mayEdit, openFile } from '../open-page/open-file.ts';
import { saveFirst } from '../open-page/saving/save-first.ts';

export async function exportExplainer(path: string, name?: string): Promise<void> {
  // The service reads the file, which may still lack what was typed last.
  const [isSaved, { openExportVideo }] = await Promise.all([
    saveFirst(path),
    import('../../motion/export/use-export-video.tsx'),
  ]);
  if (isSaved) openExportVideo(path, name);
}

/** The person chooses the page next. */
export async function insertExplainer(path: string, name = '', from = 'drive'): Promise<void> {
  const [isSaved, { pendingChoice }] = await Promise.all([
    saveFirst(path),
    import('../../motion/insert/insert-into-page.ts'),
  ]);
  const title = name.replace(/\.html?$/i, '');
  if (isSaved) pendingChoice.set({ kind: 'video', explainerPath: path, title, from });
}

/** From the first wish on, the choice of a page has a screen also where the service makes no explainers. */
export const placesMedia = createStore(false);

/** Puts a picture or a recording of the drive into a page, which the person chooses next. */
export async function insertMedia(kind: 'image' | 'audio', key: string): Promise<void> {
  const { pendingChoice } = await import('../../motion/insert/insert-into-page.ts');
  pendingChoice.set(kind === 'image' ? { kind, imageKey: key } : { kind, audioKey: key });
  placesMedia.set(true);
}

/** Shows the person's explainers, for the open page. */
export function chooseExplainer(): void {
  const file = openFile.get();
  if (file && mayEdit(file)) void insertWork().then(({ openSheet }) => openSheet());
}

/** Puts the film of an explainer that is being made in the place of its placeholder. Asking twice does it once. */
export function trackVideoInsert(explainerId: string): void {
  void insertWork().then(({ insertForPlaceholder }) => insertForPlaceholder(explainerId));
}

const insertWork = () => import('./insert-work.ts');
