// What lies in the workspace for the gallery: uploads, and what Vyr has made. Several can be thrown away together.
import { useCallback, useEffect, useMemo, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type GalleryMedia, isMade, type MediaItem } from './media-item.ts';
import { deleteUploadedMedia, listExplainers, readUploadedMedia, scanMedia } from './media-routes.ts';
import { foldPlacedCopies, placedCopyOf } from './placed-copies.ts';

export interface LibraryOptions {
  workspaceSlug: string;
  mediaType: GalleryMedia;
  /** The service makes them. */
  hasExplainers: boolean;
  /** Something lies in a folder now, or is gone from it. */
  onChanged(): void;
}

export function useLibrary({ workspaceSlug, mediaType, hasExplainers, onChanged }: LibraryOptions) {
  const { t } = useTranslation();
  const [items, setItems] = useState<readonly MediaItem[] | null>(null);
  const [isUnread, setUnread] = useState(false);
  /** Explainers, and the films of those that are gone. */
  const [films, setFilms] = useState<readonly MediaItem[]>([]);
  /** Null outside the delete mode. */
  const [marked, setMarked] = useState<ReadonlySet<string> | null>(null);
  const [isDeleting, setDeleting] = useState(false);

  const read = useCallback(async () => {
    setUnread(false);
    const listed = await readUploadedMedia(workspaceSlug, mediaType);
    setUnread(!listed);
    // What is shown stays when it can't be read anew.
    if (listed) setItems(sectioned(listed.filter(({ url }) => !isOfExplainer(leafOf(url)))));
  }, [workspaceSlug, mediaType]);
  useEffect(() => void read(), [read]);
  const [round, setRound] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again.
  useEffect(() => {
    if (mediaType !== 'video') return;
    let isWanted = true;
    const explainers = hasExplainers ? listExplainers(workspaceSlug) : Promise.resolve([]);
    const scan = scanMedia(workspaceSlug, 'video').catch(() => []);
    void Promise.all([explainers, scan]).then(([listed, scanned]) => {
      if (isWanted) setFilms([...listed, ...foldPlacedCopies(scanned, listed, mediaRawUrl).filter(isMade)]);
    });
    return () => {
      isWanted = false;
    };
  }, [workspaceSlug, mediaType, hasExplainers, round]);
  /** All of it. */
  const again = (): Promise<void> => {
    setRound(round + 1);
    return read();
  };

  const add = (item: MediaItem) => {
    setItems((now) => sectioned([item, ...(now ?? []).filter(({ url }) => url !== item.url)]));
    // The list knows how it can be thrown away again.
    void read();
    onChanged();
  };

  /** Answers the addresses of those that are gone; null when nothing was thrown away. */
  const doDeleteSelected = async (): Promise<ReadonlySet<string> | null> => {
    if (!marked?.size || isDeleting) return null;
    const count = marked.size;
    const isSure = await showConfirmOverlay(t('mediaGallery.deleteConfirmBody', { count }), {
      title: t('mediaGallery.deleteConfirmTitle'),
      confirmLabel: t('mediaGallery.deleteConfirm'),
      danger: true,
      testId: 'media-delete',
    });
    if (!isSure) return null;
    setDeleting(true);
    trackFeature('media.delete', { n: count });
    const gone = new Set<string>();
    for (const id of marked)
      await deleteUploadedMedia(workspaceSlug, id).then(
        () => gone.add(id),
        () => {},
      );
    const urls = new Set((items ?? []).flatMap(({ id, url }) => (id && gone.has(id) ? [url] : [])));
    setItems((now) => (now ?? []).filter(({ url }) => !urls.has(url)));
    if (gone.size > 0) {
      showToast(t('mediaGallery.deleteDone', { count: gone.size }), { kind: 'success' });
      onChanged();
    }
    const failures = count - gone.size;
    if (failures > 0)
      showToast(t('mediaGallery.deleteFailed', { count: failures }), { kind: 'error', code: 'delete_failed' });
    setMarked(null);
    setDeleting(false);
    return urls;
  };

  const mark = ({ id, canDelete }: MediaItem) => {
    if (!id || !canDelete) return;
    setMarked(
      (now) => now && (now.has(id) ? new Set([...now].filter((one) => one !== id)) : new Set([...now, id])),
    );
  };

  const headings = useMemo(() => {
    const made = (items ?? []).filter(isMade).length;
    if (!items || made === 0) return undefined;
    const rows: [number, string][] = [[0, t('mediaGallery.sectionMade')]];
    if (made < items.length) rows.push([made, t('mediaGallery.sectionUploaded')]);
    return new Map(rows);
  }, [items, t]);

  return {
    items,
    isUnread,
    films,
    headings,
    marked,
    isDeleting,
    setMarked,
    mark,
    add,
    doDeleteSelected,
    again,
  };
}

/** What Vyr has made comes first. */
function sectioned(items: readonly MediaItem[]): MediaItem[] {
  return [...items.filter(isMade), ...items.filter((item) => !isMade(item))];
}

/** Their films have a place of their own, and their stills belong to those. */
function isOfExplainer(name: string): boolean {
  return placedCopyOf(name) !== null || /\.[\da-f]{8}\.poster\.jpg$/i.test(name);
}
