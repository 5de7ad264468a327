// What other areas add to the header of the responses screen: buttons beside the exports, and strips below the title.
import type { ComponentType } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { isLoopOffered } from '../auto-loop/enabled.ts';
import type { ResponsesReading } from './reading.ts';
import type { ResponsesTab } from './tabs.ts';

/**
 * The id is the React key within one list, so the same id may stand in both lists, as `auto-loop`
 * does.
 */
export interface HeaderPart {
  id: string;
  /**
   * Asked at each rendering of the screen, with the current reading.
   */
  isOffered(reading: ResponsesReading): boolean;
  Part: ComponentType<HeaderPartProps>;
}

export interface HeaderPartProps {
  reading: ResponsesReading;
  openTab(id: ResponsesTab['id']): void;
}

/**
 * They stand on the screen in this order. Each import is inside a function, so the list alone
 * loads none of these modules.
 */
export const HEADER_BUTTONS: readonly HeaderPart[] = [
  {
    id: 'live-answers',
    // A missing or an empty file path both withhold the button.
    isOffered: ({ scope, facts, host }) =>
      scope.type === 'page' && facts.forms.length > 0 && Boolean(host.filePath),
    Part: lazyNamed(() => import('../live/live-answers-button.tsx'), 'LiveAnswersButton'),
  },
  {
    id: 'auto-loop',
    isOffered: isLoopOffered,
    Part: lazyNamed(() => import('../auto-loop/auto-loop-parts.tsx'), 'AutoLoopButton'),
  },
];

export const HEADER_STRIPS: readonly HeaderPart[] = [
  {
    id: 'classes',
    // Without `isRead` the strip could be offered before the service has told anything of the
    // scope.
    isOffered: ({ scope, facts }) => scope.type === 'page' && facts.isRead && !facts.isLocal,
    Part: lazyNamed(() => import('../../publishing/classes/class-strip-part.tsx'), 'ClassStripPart'),
  },
  {
    id: 'auto-loop',
    isOffered: isLoopOffered,
    Part: lazyNamed(() => import('../auto-loop/auto-loop-parts.tsx'), 'AutoLoopStrip'),
  },
];
