// The door of the films in the local API. What makes them is loaded with the first request for one.
import { rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { SLIDES_VIDEO_ROUTE } from '#shared/motion/video/video-routes.ts';
import { answerFrom, type RouteTable } from '../local-api/api-call.ts';
import type { ServiceRoute } from '../local-api/local-api.ts';
import { mayShow } from '../private-share/shown-files.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { readPart } from './film-part.ts';
import type { LocalVideo, LocalVideoDeps } from './local-video.ts';

/**
 * What is left out here is made from the store in load(); the rest of what LocalVideo needs is
 * handed through from the caller.
 */
export interface VideoServiceOptions
  extends Omit<
    LocalVideoDeps,
    | 'readText'
    | 'readBytes'
    | 'filePart'
    | 'mayShow'
    | 'following'
    | 'saveNew'
    | 'workPath'
    | 'relFromKey'
    | 'keyFromRel'
  > {
  store: LocalStore;
  /** The film that is being made then ends. */
  onQuit(hear: () => void): unknown;
}

export function videoService({ store, onQuit, ...deps }: VideoServiceOptions): ServiceRoute {
  // Holds the promise and not its result, so that requests that come in while it loads share one
  // LocalVideo and one map of jobs.
  let loading: Promise<RouteTable> | undefined;
  let video: LocalVideo | null = null;
  // Asked for at once, though there may be no video yet: quitting before the first request then
  // does nothing.
  onQuit(() => video?.stop());

  async function load(): Promise<RouteTable> {
    const [{ LocalVideo }, { videoRoutes }] = await Promise.all([
      import('./local-video.ts'),
      import('./video-routes.ts'),
    ]);
    // What an earlier run had to leave in the middle.
    await rm(dirname(await store.appPath('films', 'any')), { recursive: true, force: true }).catch(() => {});
    // Made only after the old work folder has been cleared, so that the clearing can't take files
    // of a new film.
    video = new LocalVideo({
      ...deps,
      // A failed read becomes null, as SourceFiles promises; readWorkspaceFile then turns that
      // into 'source_gone'.
      readText: (rel) => store.read(rel).catch(() => null),
      readBytes: (rel) => store.readBytes(rel).catch(() => null),
      filePart: (rel, range) => readPart(store, rel, range),
      following: (folder) => store.following(folder),
      // The order changes here: takeIn wants the path of the finished file first, then the folder
      // and name it is to have.
      saveNew: (folder, name, path) => store.takeIn(path, folder, name),
      workPath: (name) => store.appPath('films', name),
      mayShow: async (page, file) => page === '' || mayShow(store, page, file),
      relFromKey: (key) => store.relOf(key),
      keyFromRel: (rel) => store.keyOf(rel),
    });
    return videoRoutes(video, store);
  }

  return async (call) => {
    // Checked before load(), so that requests for something else never load the film code. The
    // slash keeps out a route whose name merely begins with the same letters.
    if (!call.path.startsWith(`${SLIDES_VIDEO_ROUTE}/`)) return null;
    return answerFrom(await (loading ??= load()), call);
  };
}
