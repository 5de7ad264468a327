// The sheet that gives a page to a class, over whatever is on screen.
import type { ReactNode } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import type { GiveToClassRequest } from '../../core/window-events.ts';
import { GiveToClassScreen } from '../../publishing/classes/give-to-class-screen.tsx';
import type { GiveToClassHost } from '../../publishing/classes/give-to-class-sheet.tsx';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { resolveSourcePage } from '../responses/source-page.ts';

/**
 * Needs nothing from a render, so one object serves every sheet and stays the same between
 * renders.
 */
const HOST: GiveToClassHost = {
  async pageIdOf(path) {
    // A folder stands for its start page: `ws/Site` is looked up as `ws/Site/index.html`. No page
    // there gives null.
    const page = await resolveSourcePage(isHtmlName(path) ? path : `${path}/index.html`);
    return page?.id ?? null;
  },
  isSaved: (path) => flushPendingSave({ of: path }),
};

/**
 * The key is the assignment, else the page, else the file. A request about another one mounts the
 * sheet anew, so no state carries over.
 */
export function GiveToClass({ about, onClose }: OverlayProps<GiveToClassRequest>): ReactNode {
  const { assignmentId, pageId, filePath } = about;
  return (
    <GiveToClassScreen key={assignmentId ?? pageId ?? filePath} request={about} host={HOST} onClose={onClose} />
  );
}
