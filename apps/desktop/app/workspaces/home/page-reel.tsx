// The pages that have changed last, by their pictures, in one row that slides.

import { ChevronLeft, ChevronRight, FolderOpen } from 'lucide-react';
import type { ReactNode, RefObject } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { changedAgo } from '../../drive/browser/folder/folder-pages.ts';
import { PageSheet } from '../../drive/browser/rows/card-pieces.tsx';
import { Picture } from '../../drive/browser/rows/row-pieces.tsx';
import { toEpochMs } from '../../drive/model/folder-entry.ts';
import { creatorHandle, friendlyPageName, type HubFile } from './hub-files.ts';
import type { HubHost } from './hub-host.ts';
import { HubSection } from './hub-section.tsx';
import '../../drive/browser/folder/page-tile.css';

export interface PageReelProps {
  pages: readonly HubFile[];
  isLoading: boolean;
  /** Says who has made each page. */
  isShared: boolean;
  host: HubHost;
  reel: RefObject<HTMLUListElement | null>;
}

/** As many fit beside each other in most windows. */
const SLIDES_FROM = 4;

export function PageReel({ pages, isLoading, isShared, host, reel }: PageReelProps): ReactNode {
  const { t, locale } = useTranslation();
  if (!isLoading && pages.length === 0) return null;
  const slide = (way: 1 | -1): void => {
    const row = reel.current!;
    const forward = getComputedStyle(row).direction === 'rtl' ? -1 : 1;
    const behavior = prefersReducedMotion() ? 'auto' : 'smooth';
    row.scrollBy({ left: way * forward * row.clientWidth * 0.8, behavior });
  };
  return (
    <HubSection
      title={t('workspaceHub.recent.title')}
      testid="hub-recent"
      enterIndex={2}
      action={
        <>
          {pages.length > SLIDES_FROM && (
            <span className="hub-slides">
              <IconButton label={t('workspaceHub.recent.back')} onClick={() => slide(-1)}>
                <ChevronLeft size={18} aria-hidden="true" />
              </IconButton>
              <IconButton label={t('workspaceHub.recent.on')} onClick={() => slide(1)}>
                <ChevronRight size={18} aria-hidden="true" />
              </IconButton>
            </span>
          )}
          <Button onClick={host.openFiles}>
            <FolderOpen size={16} aria-hidden="true" />
            {t('workspaceHub.recent.all')}
          </Button>
        </>
      }
    >
      <ul className="hub-reel" ref={reel}>
        {pages.length === 0
          ? [0, 1, 2, 3].map((at) => (
              <li key={at} aria-hidden="true">
                <Skeleton h={206} r={14} />
              </li>
            ))
          : pages.map(({ node, folderName }) => {
              const name = friendlyPageName(node, t, folderName);
              const facts = [isShared && creatorHandle(node), changedAgo(toEpochMs(node.updatedAt), locale)];
              return (
                <li key={node.path}>
                  <button type="button" className="pt" title={name} onClick={() => host.openPage(node.path)}>
                    <span className="dr-card-picture">
                      <PageSheet />
                      {node.thumbnailUrl && <Picture address={node.thumbnailUrl} />}
                    </span>
                    <b dir="auto">{name}</b>
                    <small>{facts.filter(Boolean).join(' · ')}</small>
                  </button>
                </li>
              );
            })}
      </ul>
    </HubSection>
  );
}
