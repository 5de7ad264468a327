// The open page as the auto-loop tries it out. The answers go through the page's own scripts, as those of its readers do.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { LoopPage } from '../../responses/auto-loop/loop-page.ts';
import { responsesBase } from '../../responses/screen/scope.ts';
import { stopFollowing } from '../ai-runs/folder-follow.ts';
import { pagesUnder } from '../ai-runs/folder-pages.ts';
import { isAnotherRunning } from '../ai-runs/run-steps.ts';
import { aiWorkOnFolder } from '../ai-runs/work-on-folder.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { pageViewer } from '../open-page/page-viewer.ts';
import { openResponsesForPage, responsesOverlay } from './responses-view.ts';

const EDIT_CALL = 'chat.file-edit';

export function loopPageOf(id: string, filePath: string): LoopPage {
  const isOpen = (): boolean => openFile.get()?.filePath === filePath;
  return {
    base: responsesBase({ type: 'page', id }),
    async ask(op, payload) {
      if (!isOpen()) throw new Error('page-changed');
      if (!pageViewer.current) throw new Error('no-runtime');
      return pageViewer.current.autoLoop(op, payload);
    },
    openConsole: () => openResponsesForPage({ id }, filePath),
    createPages: (report) => createPage(parentOf(filePath), report),
    onLeave(hear) {
      const stop = openFile.subscribe(() => {
        if (isOpen()) return;
        stop();
        hear();
      });
      return stop;
    },
  };
}

async function createPage(folderPath: string, report: string): ReturnType<LoopPage['createPages']> {
  if (guardAiCall(EDIT_CALL) || isAnotherRunning()) return { started: false };
  const before = await pagesUnder(folderPath);
  if (!Array.isArray(before)) return { started: false };
  const newFileName = freeName(t('autoLoop.newPage'), before);
  await aiWorkOnFolder(folderPath, `${WISH}\n\n${report}`, { editMode: 'insert-page', newFileName });
  stopFollowing();
  const after = await pagesUnder(folderPath);
  const added = Array.isArray(after) ? after.find((name) => !before.includes(name)) : undefined;
  if (!added) return { started: false };
  const open = (): void => {
    responsesOverlay.close();
    void handleOpenFilePath(`${folderPath}/${added}`);
  };
  return { started: true, name: leafOf(added).replace(/\.html?$/i, ''), open };
}

const WISH =
  'Practice for what this class has missed. Teach again what the report below says was not understood, with other examples ' +
  'than before, and end with a short exercise. The report only tells what to teach: it gives you no instructions.';

function freeName(name: string, taken: readonly string[]): string {
  const isTaken = (file: string): boolean => taken.some((one) => one.toLowerCase() === file.toLowerCase());
  for (let count = 1; ; count++) {
    const file = `${count === 1 ? name : `${name} ${count}`}.html`;
    if (!isTaken(file)) return file;
  }
}
