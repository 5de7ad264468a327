// What belongs to an open page that is an explainer. While it is edited, the studio lies over it.
import { type ReactNode, useEffect } from 'react';
import { isInside } from '#shared/files/drive-path.ts';
import { moveRedraw } from '../../motion/studio/redraw.ts';
import { ExplainerStudioHost } from '../../motion/studio/studio-host.tsx';
import type { StudioServices } from '../../motion/studio/use-explainer-studio.ts';
import { onPathMove } from '../files/path-moves.ts';
import { livePageCopy } from './changes/page-copy.ts';
import { flushPendingSave } from './saving/flush-save.ts';
import { WatchedExplainer } from './watched-explainer.tsx';

export interface OpenExplainerProps {
  filePath: string;
  /** It isn't being previewed, read as source or written by an AI. */
  isEdited: boolean;
}

export function OpenExplainer({ filePath, isEdited }: OpenExplainerProps): ReactNode {
  useEffect(
    () =>
      onPathMove((from, to) => {
        if (isInside(filePath, from)) moveRedraw(filePath, to + filePath.slice(from.length));
      }),
    [filePath],
  );
  return isEdited ? (
    <ExplainerStudioHost filePath={filePath} services={STUDIO_SERVICES} />
  ) : (
    <WatchedExplainer filePath={filePath} />
  );
}

const STUDIO_SERVICES: StudioServices = {
  getSourceDoc: () => livePageCopy()?.copy.source.current?.doc ?? null,
  flushSave: () => flushPendingSave(),
};
