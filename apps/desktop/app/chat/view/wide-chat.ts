// Whether there is room for the conversations beside the open one.
import { useMedia } from '../../core/kit/media-query.ts';

const WIDE = '(min-width: 861px)';

/** Where it can't be asked, there is. */
export function useWideChat(): boolean {
  return useMedia(WIDE, true);
}
