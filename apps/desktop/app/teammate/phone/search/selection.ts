// Which of the found photos the person has picked, in the order in which they did.

export const MAX_SHARE = 50;

export interface PhotoSelection {
  on: boolean;
  ids: readonly string[];
}

export type SelectionEvent =
  | { type: 'start'; id?: string }
  | { type: 'toggle'; id: string }
  | { type: 'all' | 'set'; ids: readonly string[] }
  | { type: 'clear' }
  /** What has been picked meanwhile stays. */
  | { type: 'sent'; ids: readonly string[] }
  /** Others are shown now. */
  | { type: 'results'; ids: readonly string[] };

export const NO_SELECTION: PhotoSelection = { on: false, ids: [] };

export function select(selection: PhotoSelection, event: SelectionEvent): PhotoSelection {
  const { on, ids } = selection;
  switch (event.type) {
    case 'start':
      return { on: true, ids: event.id === undefined ? [] : [event.id] };
    case 'toggle': {
      const isPicked = ids.includes(event.id);
      // The oldest falls out.
      return {
        on: true,
        ids: isPicked ? ids.filter((id) => id !== event.id) : [...ids, event.id].slice(-MAX_SHARE),
      };
    }
    case 'all':
    case 'set':
      return { on: true, ids: event.ids.slice(0, MAX_SHARE) };
    case 'clear':
      return NO_SELECTION;
    case 'sent': {
      const left = ids.filter((id) => !event.ids.includes(id));
      return left.length > 0 ? { on, ids: left } : NO_SELECTION;
    }
    case 'results': {
      if (!on) return selection;
      const shown = new Set(event.ids);
      return { on, ids: ids.filter((id) => shown.has(id)) };
    }
    default:
      return selection;
  }
}
