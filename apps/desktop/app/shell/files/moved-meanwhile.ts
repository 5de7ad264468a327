// What is known by its path and got another one while no window was open here, or before somebody came with its link.
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { readLastOpened, repointLastOpened } from '../../drive/places/last-opened.ts';
import { moveTies, tiedFolders } from '../../drive/sync/move-ties.ts';
import { repointStar, starredPaths } from './stars.ts';

const log = createLogger('file-ops');

/**
 * The stars, the recent pages and the folders that are synced with this computer go where their items have gone. A sync that still had
 * the old path would make the folder a second time. To be called once the stars are read.
 */
export async function followMovesMeanwhile(): Promise<void> {
  const known = new Set([...(await tiedFolders()), ...starredPaths.get(), ...Object.keys(readLastOpened())]);
  if (known.size === 0) return;
  const moves = Object.entries(await placesNow([...known]));
  // What has another name in a folder that has one, too, is no more at its old path once the folder has gone along.
  for (const [path, now] of moves.sort(([one], [other]) => other.length - one.length)) {
    repointStar(path, now);
    repointLastOpened(path, now);
    await moveTies(path, now);
  }
}

/** By the paths that have changed. Empty when the service can't say. */
export async function placesNow(paths: readonly string[]): Promise<Record<string, string>> {
  try {
    return (await ask('POST /items/places', {}, { body: { paths }, silent: true }))?.places ?? {};
  } catch (error) {
    log.debug('[places] not known', String(error).slice(0, 120));
    return {};
  }
}
