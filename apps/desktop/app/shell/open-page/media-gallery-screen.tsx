// The gallery, joined to the open page: what is chosen goes in at the caret, or takes the place of what is there.
import { type ReactNode, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { type PageOpening, thisOpening } from '../../editor/frame/page-opening.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { rowCallId } from '../../generation/elements/menu-rows.ts';
import { motionDoors } from '../../motion/flags.ts';
import { MediaGalleryOverlay } from '../../motion/gallery/media-gallery-overlay.tsx';
import type { MediaItem } from '../../motion/gallery/media-item.ts';
import { selectionText } from '../../motion/insert/labels.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { livePageCopy } from './changes/page-copy.ts';
import type { MediaWish } from './media-gallery-door.ts';
import { openFile } from './open-file.ts';
import { putInto } from './put-into.ts';

/**
 * insert looks the command up by the type of the chosen item, not by the type that the gallery was
 * asked for.
 */
const COMMANDS = { image: 'insertImage', video: 'insertVideo', audio: 'insertAudio' } as const;
/**
 * Counted in characters, for the page's text and the selected element's text separately.
 */
const MOST_TEXT = 4000;

export function MediaGalleryScreen({ about, onClose }: OverlayProps<MediaWish>): ReactNode {
  useKeyboardReturn();
  const { locale } = useTranslation();
  // React calls thisOpening for the first render and keeps the answer. What is chosen later
  // therefore names the opening that the gallery came up over, even if another page is open by
  // then.
  const [page] = useState(thisOpening);
  const filePath = openFile.get()?.filePath ?? '';
  // The first part of the path: 'ws/Team/a.html' gives 'ws'. Without an open file the split gives
  // an empty string, and the active workspace stands in.
  const slug = filePath.split('/')[0] || (activeWorkspace.get()?.slug ?? '');
  const { mediaType, intent } = about;
  const isReplacing = intent === 'edit-source';
  const body = livePageCopy()?.copy.source.current?.doc.body;
  return (
    <MediaGalleryOverlay
      workspaceSlug={slug}
      mediaType={mediaType}
      locale={locale}
      isReplacing={isReplacing}
      alt={isReplacing && about.currentSrc ? altOf(body, about.currentSrc) : undefined}
      uploadDestPrefix={parentOf(filePath)}
      pageText={body?.textContent?.replace(/\s+/g, ' ').trim().slice(0, MOST_TEXT) ?? ''}
      elementText={selectionText(pageState.get().selected).slice(0, MOST_TEXT)}
      hasExplainers={!isReplacing && motionDoors.get().explainers}
      canDraw={aiCallOffered(rowCallId({ kind: 'image', source: 'generate' }))}
      onInsert={(item, alt) => {
        // A replacement may come without an item, when just the description changes. An insertion
        // without one does nothing.
        if (isReplacing) replace(page, { src: item?.url, alt }, about);
        else if (item) insert(page, item, alt);
      }}
      onChanged={() => void refreshTreeForPath(filePath || slug)}
      onClose={onClose}
    />
  );
}

/**
 * Compares the attribute as it is written, because the src property would give the resolved
 * address. If several pictures share the source, the first one's description counts; with no match
 * it is empty.
 */
function altOf(body: HTMLElement | undefined, src: string): string {
  const pictures = [...(body?.querySelectorAll('img') ?? [])];
  return pictures.find((picture) => picture.getAttribute('src') === src)?.alt ?? '';
}

function insert(page: PageOpening, item: MediaItem, alt: string | undefined): void {
  const { type, url: src, thumbnailUrl: poster, title, explainerPath, origin, source } = item;
  if (explainerPath) {
    // Read before the import, so that a selection that changes while the code loads doesn't move
    // the insertion.
    const anchor = pageState.get().selected?.veskaruneId ?? null;
    void import('../explainers/insert-work.ts').then(({ sheetHost }) =>
      sheetHost.insertHere({ filePath: explainerPath, title }, anchor),
    );
    return;
  }
  // The name of an upload says little; the page makes words of it by itself.
  const isTold = origin !== 'workspace' || source === 'generated';
  // An uploaded picture without a description gets no alt key; a generated one gets its title. An
  // empty description counts as none here, unlike in replace.
  const value = {
    src,
    ...(type === 'image' && (alt || isTold) && { alt: alt || title }),
    ...(type === 'video' && poster && { poster }),
  };
  putInto(page, COMMANDS[type], value);
}

function replace(
  page: PageOpening,
  { src, alt }: { src: string | undefined; alt: string | undefined },
  { cssSelector: selector }: MediaWish,
): void {
  // A key that is left out says that nothing was given for it. An empty alt is still passed on, so
  // a description can be emptied.
  const value = { ...(src && { src }), ...(alt !== undefined && { alt }), ...(selector && { selector }) };
  putInto(page, 'changeMediaSource', value);
}
