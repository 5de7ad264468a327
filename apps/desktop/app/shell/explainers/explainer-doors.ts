// What the rest of the shell can ask for an explainer: that it becomes a video file, or part of a page. Its code comes with
// the first wish.
import { saveOpenPageIn } from '../files/follow-item.ts';
import { mayEdit, openFile } from '../open-page/open-file.ts';

export function exportExplainer(path: string, name?: string): void {
  // The service reads the file, which may still lack what was typed last.
  void saveOpenPageIn(path);
  void import('../../motion/export/use-export-video.tsx').then(({ openExportVideo }) =>
    openExportVideo(path, name),
  );
}

/** The person chooses the page next. */
export function insertExplainer(path: string, name = '', from = 'drive'): void {
  void saveOpenPageIn(path);
  void import('../../motion/insert/insert-into-page.ts').then(({ pendingChoice }) =>
    pendingChoice.set({ kind: 'video', explainerPath: path, title: name.replace(/\.html?$/i, ''), from }),
  );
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
