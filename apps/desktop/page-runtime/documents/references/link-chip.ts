/** The chip at a link follows the caret: it stands at the link in which the caret rests, or at the QR code that is selected. */
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { linkAround, showLinkOverlay } from '../../core/input/committing-links.ts';
import { dismissLinkOverlay, linkChipAnchor, linkChipOpen } from '../../core/tool-kit/link-chips.ts';
import { selectedCodeLink } from '../../editing/links/code-link.ts';
import { caretContextFor } from '../../editing/session/text-hosts.ts';

export function installLinkChip(): void {
  document.addEventListener('selectionchange', () => {
    if (!linkChipFrame) linkChipFrame = requestAnimationFrame(syncLinkChipToCaret);
  });
}

/** Shows the chip of the link around the caret, or closes it. */
export function syncLinkChipToCaret(): void {
  linkChipFrame = 0;
  if (!__EDITOR_MODE_DETECT__ || !docShellOn) return;
  const selection = getSelection();
  const at = elementOf(selection?.anchorNode);
  if (isOverlayElement(at)) return;
  const link = selection?.isCollapsed && at ? linkAround(at) : selectedCodeLink();
  if (link && caretContextFor(link)) {
    if (!linkChipOpen() || linkChipAnchor !== link) showLinkOverlay(link);
  } else if (linkChipOpen()) dismissLinkOverlay();
}

let linkChipFrame = 0;
