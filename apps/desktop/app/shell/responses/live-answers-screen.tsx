// The live answers of a page, over whatever is on screen.
import type { ReactNode } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { LiveAnswersBoard } from '../../responses/live/live-answers-board.tsx';
import type { LiveTarget } from '../../responses/live/live-target.ts';
import { findSourcePage } from './source-page.ts';

export function LiveAnswersScreen({ about, onClose }: OverlayProps<LiveTarget>): ReactNode {
  return (
    <LiveAnswersBoard
      key={about.filePath}
      target={about}
      findPage={async (path) => (await findSourcePage(path))?.id ?? null}
      onClose={onClose}
    />
  );
}
