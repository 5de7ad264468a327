/** Joins the cover's tool to the document, whose root says which cover it has, and to the shell, which stores pictures. */
import { DEFAULT_DOC_COVER_FRAME, docCoverFrameText, pickStarterDocCover } from '#shared/documents/cover.ts';
import {
  DOC_ATTR,
  DOC_COVER_ATTR,
  DOC_COVER_FRAME_ATTR,
  DOC_COVER_HIDDEN_ATTR,
  DOC_COVER_SRC_ATTR,
} from '#shared/documents/document-markup.ts';
import { followDocCover } from '#shared/documents/dom/cover-style.ts';
import { DOC_COVER_VALUES } from '#shared/page/format/document-values.ts';
import { noteAuthored } from '../../core/collaboration/page-head.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { __asInternal } from '../../core/frame/runtime-chrome.ts';
import { onAttributesChanged, onElementsAdded } from '../../core/hygiene/page-watch.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { docLang } from '../../editing/paragraphs/document-editor.ts';
import { documentRoot } from '../../editing/session/document-places.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { applyDocPageSetup } from '../document-look.ts';
import { isDoorOpen } from '../object-chips/open-doors.ts';
import { showTab } from '../tab-operations.ts';
import { firstTab } from './band.ts';
import { type DocCoverTool, installDocCoverTool } from './cover-tool.ts';

let tool: DocCoverTool;

export function installCover(): void {
  tool = installDocCoverTool({
    enabled: () => __EDITOR_MODE_DETECT__ && !__EDITOR_READONLY && docShellOn && documentRoot() !== null,
    toast: showToast,
    upload: (picture) => postToHost('doc-cover:upload', picture),
    draw: () =>
      isDoorOpen('pictureDrawing')
        ? (brief) => postToHost('doc-cover:draw', { brief, lang: docLang(documentRoot()) })
        : null,
    apply: applyCover,
    fold() {
      const cover = documentRoot()?.getAttribute(DOC_COVER_ATTR) ?? null;
      applyDocPageSetup({ [DOC_COVER_ATTR]: null, [DOC_COVER_HIDDEN_ATTR]: cover }, 'Hide cover');
    },
    frame(frame) {
      const isUsual = frame === docCoverFrameText(DEFAULT_DOC_COVER_FRAME);
      applyDocPageSetup({ [DOC_COVER_FRAME_ATTR]: isUsual ? null : frame }, 'Cover');
    },
  });
  onHostMessage('doc-cover:result', (result) => {
    if (result.ok) tool.generated(result.url);
    else tool.failed(result.reason);
  });
  onHostMessage('doc:configure', tool.schedule);
  onHostMessage('set-editor-readonly', tool.schedule);
  registerToolbarCommands({ insertDocCover });
  onAttributesChanged(
    [DOC_COVER_ATTR, DOC_COVER_HIDDEN_ATTR, DOC_COVER_SRC_ATTR, DOC_COVER_FRAME_ATTR],
    follow,
  );
  onElementsAdded((el) => el.hasAttribute(DOC_ATTR) && follow());
}

/** The chooser opens at the cover, once that has come into view. */
export function insertDocCover(): void {
  const root = documentRoot();
  if (!root || blockedByReadOnly()) return;
  if (!root.hasAttribute(DOC_COVER_ATTR)) applyCover(root.getAttribute(DOC_COVER_HIDDEN_ATTR) ?? '');
  const tab = firstTab();
  if (tab && !tab.offsetHeight) showTab(tab);
  const isStill = prefersReducedMotion();
  __asInternal(() => scrollTo({ top: 0, behavior: isStill ? 'auto' : 'smooth' }));
  setTimeout(tool.openAtCover, isStill ? 50 : 420);
}

/** An unknown name stands for any painted cover. A new picture lies in the middle of its band. */
function applyCover(name: string | null, source?: string): void {
  const cover =
    name === null ? null : (DOC_COVER_VALUES.find((each) => each === name) ?? pickStarterDocCover());
  applyDocPageSetup(
    {
      [DOC_COVER_ATTR]: cover,
      [DOC_COVER_HIDDEN_ATTR]: null,
      ...(source !== undefined && { [DOC_COVER_SRC_ATTR]: source, [DOC_COVER_FRAME_ATTR]: null }),
      // Once there is no picture to come back to, nothing of it stays in the page.
      ...(cover !== 'image' && { [DOC_COVER_SRC_ATTR]: null, [DOC_COVER_FRAME_ATTR]: null }),
    },
    'Cover',
  );
}

function follow(): void {
  const style = followDocCover(document);
  if (style) noteAuthored([style]);
  tool.schedule();
}
