// Whether the sidebar and a section have no room beside each other.
import { useMedia } from '../../core/kit/media-query.ts';

/** As in "frame.css". */
const NARROW = '(max-width: 760px)';

export function useNarrowWindow(): boolean {
  return useMedia(NARROW);
}
