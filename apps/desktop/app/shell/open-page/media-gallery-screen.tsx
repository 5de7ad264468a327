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
import { rowCallId } from '../../generation/elements/unavailable-rows.ts';
import { motionDoors } from '../../motion/flags.ts';
import { MediaGalleryOverlay } from '../../motion/gallery/media-gallery-overlay.tsx';
import type { MediaItem } from '../../motion/gallery/media-item.ts';
import { selectionText } from '../../motion/insert/labels.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { livePageCopy } from './changes/page-copy.ts';
import type { MediaWish } from './media-gallery-door.ts';
import { openFile } from './open-file.ts';
import { putInto } from './put-into.ts';

const COMMANDS = { image: 'insertImage', video: 'insertVideo', audio: 'insertAudio' } as const;
const MOST_TEXT = 4000;

export function MediaGalleryScreen({ about, onClose }: OverlayProps<MediaWish>): ReactNode {
  useKeyboardReturn();
  const { locale } = useTranslation();
  const [page] = useState(thisOpening);
  const filePath = openFile.get()?.filePath ?? '';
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
      uploadDestPrefix={parentOf(filePath)}
      pageText={body?.textContent?.replace(/\s+/g, ' ').trim().slice(0, MOST_TEXT) ?? ''}
      elementText={selectionText(pageState.get().selected).slice(0, MOST_TEXT)}
      hasExplainers={!isReplacing && motionDoors.get().explainers}
      canDraw={aiCallOffered(rowCallId({ kind: 'image', source: 'generate' }))}
      onInsert={(item) => (isReplacing ? replace(page, item, about) : insert(page, item))}
      onChanged={() => void refreshTreeForPath(filePath || slug)}
      onClose={onClose}
    />
  );
}

function insert(page: PageOpening, item: MediaItem): void {
  const { type, url: src, thumbnailUrl: poster, title, explainerPath, origin, source } = item;
  if (explainerPath) {
    const anchor = pageState.get().selected?.veskaruneId ?? null;
    void import('../explainers/insert-work.ts').then(({ sheetHost }) =>
      sheetHost.insertHere({ filePath: explainerPath, title }, anchor),
    );
    return;
  }
  // The name of an upload says little; the page makes words of it by itself.
  const isTold = origin !== 'workspace' || source === 'generated';
  const value = {
    src,
    ...(type === 'image' && isTold && { alt: title }),
    ...(type === 'video' && poster && { poster }),
  };
  putInto(page, COMMANDS[type], value);
}

function replace(page: PageOpening, { url: src }: MediaItem, { cssSelector: selector }: MediaWish): void {
  putInto(page, 'changeMediaSource', { src, ...(selector && { selector }) });
}
