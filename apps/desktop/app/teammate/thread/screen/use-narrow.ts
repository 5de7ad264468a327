// Whether the screen has room for the list of threads beside the open one.
import { useMedia } from '../../../core/kit/media-query.ts';

const NARROW = '(max-width: 760px)';

export function useNarrow(): boolean {
  return useMedia(NARROW);
}
