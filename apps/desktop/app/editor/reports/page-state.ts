// What the bars know of the open page: the format at the caret and what is selected, as its frame reports them.
import type { CommonFormatting, ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { createStore } from '../../core/store.ts';
import { HISTORY_APPLIED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { onFrameReport } from './frame-reports.ts';

export interface PageState {
  formatting: FormattingState | null;
  selected: ElementSelectionDTO | null;
  /** All that are selected, the first one first. */
  all: readonly ElementSelectionDTO[];
  count: number;
  /** Of several: the styles that all of them have. */
  common: CommonFormatting['values'];
  /** What a request to Vyr would be about. */
  target: AiTarget | null;
  /** The commands that the page's frame knows. */
  commands: ReadonlySet<string>;
}

const NOTHING: PageState = {
  formatting: null,
  selected: null,
  all: [],
  count: 0,
  common: {},
  target: null,
  commands: new Set(),
};

export const pageState = createStore<PageState>(NOTHING);

/** Until the function that it answers is called. An equal report changes nothing, so nothing is drawn anew for it. */
export function followPageState(): () => void {
  const change = (next: Partial<PageState>) =>
    pageState.update((now) => (isSame({ ...now, ...next }, now) ? now : { ...now, ...next }));
  const ends = [
    onFrameReport('formatting-state', (formatting) => change({ formatting })),
    onFrameReport('element-selected', (selected) => change({ selected, all: [selected], count: 1 })),
    onFrameReport('elements-selected', (all) => change({ selected: all[0] ?? null, all, count: all.length })),
    onFrameReport('elements-formatting', ({ values }) => change({ common: values })),
    onFrameReport('ai-target', (target) => change({ target })),
    onFrameReport('history:applied', (step) => sendWindowEvent(HISTORY_APPLIED_EVENT, step)),
    onFrameReport('element-deselected', () => change({ selected: null, all: [], count: 0 })),
    onFrameReport('frame:ready', (ready) => pageState.set({ ...NOTHING, commands: new Set(ready?.commands) })),
  ];
  return () => {
    for (const end of ends) end();
    pageState.set(NOTHING);
  };
}

function isSame(next: PageState, now: PageState): boolean {
  const written = (state: PageState) => JSON.stringify({ ...state, selected: null });
  return next.commands === now.commands && next.count === now.count && written(next) === written(now);
}
