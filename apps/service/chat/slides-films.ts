// Films of slides, pages and pictures in the workspaces of the service. The desktop program's own code makes them.
import { join } from 'node:path';
import type { VideoLimits } from '#shared/motion/video/video-routes.ts';
import { LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { answerFrom, type RouteTable, readCall } from '../../desktop/main/local-api/api-call.ts';
import { mayShow } from '../../desktop/main/private-share/shown-files.ts';
import { readPart } from '../../desktop/main/video/film-part.ts';
import { LocalVideo } from '../../desktop/main/video/local-video.ts';
import { videoRoutes } from '../../desktop/main/video/video-routes.ts';
import type { Person } from '../accounts/people.ts';
import { serviceVoice } from '../audio/record-project.ts';
import type { PersonsCall, World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { isOpenToWriters } from '../sharing/page-files.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

export interface SlidesFilms {
  answer(call: PersonsCall): Promise<Response>;
  /** Ends those that are being made. */
  stop(): void;
}

/** `uploadFile` finds what the person has attached to a chat. */
export function slidesFilms(
  world: World,
  uploadFile: (person: Person, id: string) => Promise<{ abs: string; name: string } | null>,
): SlidesFilms {
  const { workspaces } = world;
  // One maker for each person in each workspace, under a key such as "ada/ws-quay". It holds the
  // person's jobs, so later calls about a job must come to the same maker.
  const makers = new Map<string, { video: ServiceVideo; table: RouteTable }>();

  function makerFor(person: Person, workspace: Workspace) {
    const key = `${person.id}/${workspace.id}`;
    const known = makers.get(key);
    if (known) return known;
    const video = videoIn(workspace, world, person, (id) => uploadFile(person, id));
    const made = { video, table: videoRoutes(video, workspace.store) };
    makers.set(key, made);
    return made;
  }

  return {
    async answer({ request, person }) {
      // Everything below chooses from these workspaces alone, so a path into one where the person
      // has no role finds nothing there.
      const own = workspaces.filter(({ roles }) => roles[person.id]);
      const body = new Uint8Array(await request.arrayBuffer());
      const { method, headers } = request;
      const call = readCall({ method, url: new URL(request.url), body, headers });
      // "/slides-video/jobs/7/file" gives "7". "/slides-video/jobs" has no slash after it and
      // gives undefined, so a new job goes by the files it names.
      const jobId = /\/jobs\/([^/]+)/.exec(call.path)?.[1];
      const isStart = method === 'POST' && call.path.endsWith('/jobs');
      // A job is looked for in makers that exist already, and none is made for it. An id that none
      // of this person's makers knows ends in 404.
      const workspace = jobId
        ? own.find((one) => makers.get(`${person.id}/${one.id}`)?.video.jobs.has(jobId))
        : filmedIn(own, call.json());
      if (!workspace) return refusal(404, 'Not Found');
      // Only the start of a film is refused to readers; they may still plan one. saveNew asks for
      // the role again when the film is done.
      if (isStart && workspace.roles[person.id] === 'VIEWER') return refusal(403, 'You can only read here');
      const answer = await answerFrom(makerFor(person, workspace).table, call);
      return answer ? new Response(answer.body, answer) : refusal(404, 'Not Found');
    },
    stop() {
      for (const { video } of makers.values()) video.stop();
    },
  };
}

class ServiceVideo extends LocalVideo {
  /**
   * Keeps the limits of the desktop program but for `private`, which is false for films made here.
   */
  override limits(): VideoLimits {
    return { ...super.limits(), private: false };
  }
}

function videoIn(
  workspace: Workspace,
  { rooms, hiddenPages, options, changed }: World,
  person: Person,
  uploadFile: (id: string) => Promise<{ abs: string; name: string } | null>,
): ServiceVideo {
  const { store } = workspace;
  const voice = serviceVoice();
  return new ServiceVideo({
    uploadFile,
    // The room's text has to be stored before the file is read, or the film would show an older
    // state. A file that can't be read gives null instead of an error.
    async readText(rel) {
      // What people are writing at this moment is shown, too.
      await (await rooms.find(workspace, rel))?.stored();
      return store.read(rel).catch(() => null);
    },
    // Others see the film, too, and whoever makes it hasn't written the page.
    mayShow: async (page, file) =>
      roleAt(workspace, store.keyOf(file), person) !== undefined &&
      isOpenToWriters({ workspace, rel: page }, { workspace, rel: file }) &&
      (page === '' || mayShow(store, page, file)),
    readBytes: (rel) => store.readBytes(rel).catch(() => null),
    filePart: (rel, range) => readPart(store, rel, range),
    following: (folder) => store.following(folder),
    // `path` is where the finished film lies; takeIn brings it into the workspace. The rel that it
    // returns is used for the event and the answer, not one put together from folder and name.
    async saveNew(folder, name, path) {
      // A film takes minutes: whoever wanted it may only read here by now.
      const role = roleAt(workspace, store.keyOf(folder), person) ?? 'VIEWER';
      // Someone without any role counts as a reader. This comes before takeIn, so a refused film
      // never reaches the workspace.
      if (role === 'VIEWER') throw new LocalHttpError(403, 'You can only read here');
      const rel = await store.takeIn(path, folder, name);
      changed(workspace, { type: 'created', filePath: store.keyOf(rel) });
      return rel;
    },
    workPath: (name) => store.appPath('films', name),
    relFromKey: (key) => store.relOf(key),
    keyFromRel: (rel) => store.keyOf(rel),
    staticRoot: join(options.built, 'static'),
    openHiddenPage: (wanted) => hiddenPages.open(wanted),
    // Without a voice this gives a falsy value in place of a speaker.
    speech: () => voice && { family: 'espeak', speak: (...spoken) => voice.speak(...spoken) },
    speechFits: () => false,
    log() {},
  });
}

/** Where the first file lies that is named, or else the person's first. */
function filmedIn(own: readonly Workspace[], sent: Record<string, unknown>): Workspace | undefined {
  // Object(undefined) is an empty object, so a call without a storyboard has no sources here
  // instead of failing.
  const { sources = [] } = Object(sent.storyboard) as { sources?: { path?: unknown }[] };
  // `paths` may be one path, a list or absent; flat makes a list of each. The order decides: the
  // folder is looked at first, then the paths, then the storyboard's sources.
  const paths = [sent.folderPath, ...[sent.paths ?? []].flat(), ...sources.map(({ path }) => path)];
  // "harbour/Tides.html" is cut to "harbour" and compared with the slugs. A value that names no
  // workspace of the person leaves undefined in its place.
  const named = paths.map((path) => own.find(({ slug }) => slug === String(path).split('/')[0]));
  // Skips the places that found nothing. For somebody without workspaces own[0] is undefined too,
  // and the caller answers 404.
  return named.find(Boolean) ?? own[0];
}
