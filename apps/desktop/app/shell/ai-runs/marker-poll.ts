// Waits for the end of a generation that goes on without this window, by asking for its marker.
import { afterMove } from '#shared/files/drive-path.ts';
import type { GenMarker } from '#shared/service/generation.ts';
import type { StopWatch } from '../../ai-partner/element-edit/watch-stop.ts';
import { pause } from '../../core/pause.ts';
import { cancelServerGenMarker, reachServerGenMarker } from '../../generation/persistence/generation-marker.ts';
import { onPathMove } from '../files/path-moves.ts';

const POLL_MS = 1000;
/** After so many ticks, only every third asks. */
const SLOW_AFTER = 60;
const MOST_MISSES = 3;
/** A computer that wakes up, or a train that leaves a tunnel, takes a while to find its line again. */
const LINE_BACK_WITHIN_MS = 5 * 60_000;

/**
 * The marker that tells of the end; its status is null when there was none three times in a row. Null when nobody waits
 * any more. A stop cancels the generation. The page may get another path meanwhile: its marker goes along. As long as the line to the
 * service may come back, nothing is known of the marker: the generation goes on there, unless it may never have begun (`isBegun`).
 */
export async function markerAtEnd(
  filePath: string,
  stop: StopWatch,
  { isWaitedFor = (): boolean => true, isBegun = true } = {},
): Promise<GenMarker | null> {
  let path = filePath;
  const endFollowing = onPathMove((from, to) => {
    path = afterMove(path, from, to);
  });
  stop.onStop(() => void cancelServerGenMarker(path));
  try {
    for (let ticks = 1, misses = 0, reachedAt = 0; isWaitedFor(); ticks++) {
      if (ticks <= SLOW_AFTER || ticks % 3 === 0 || stop.requested) {
        const reached = await reachServerGenMarker(path);
        if (reached) reachedAt = ticks;
        const isLineAwaited =
          isBegun && !reached && !stop.requested && (ticks - reachedAt) * POLL_MS < LINE_BACK_WITHIN_MS;
        const marker = reached ?? { status: null };
        misses = marker.status === null && !isLineAwaited ? misses + 1 : 0;
        if (ENDS.includes(marker.status) || misses >= MOST_MISSES) return isWaitedFor() ? marker : null;
      }
      await pause(POLL_MS);
    }
    return null;
  } finally {
    endFollowing();
    stop.dispose();
  }
}

const ENDS: GenMarker['status'][] = ['done', 'error', 'cancelled'];
