// What is made of explainers that are there: video files, copies for pages, stills, new recordings and new pictures.
import { hash, randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { leafOf } from '#shared/files/drive-path.ts';
import { narrationHash } from '#shared/motion/explainer/narration-hash.ts';
import { durationOf, timelineOf } from '#shared/motion/explainer/timing.ts';
import type { ExportBegun, MotionRoutes } from '#shared/service/explainers.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';
import {
  type Area,
  type PersonsCall,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { placeNow } from '../workspaces/renamed-items.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { type ExplainerFilm, ExplainerFilms } from './explainer-film.ts';
import {
  clipFile,
  type ExplainerRecord,
  keyOf,
  recordIn,
  type SceneClip,
  scriptOf,
  voiceOf,
  withClips,
} from './explainer-record.ts';
import { fileBeside, readBeside } from './file-beside.ts';
import { type FilmJob, FilmJobs } from './film-jobs.ts';
import { placeCopies, pruneCopies } from './placed-copies.ts';
import { REDRAW_STAGES, type Redrawn, redrawn } from './redraw.ts';
import { addSampleExplainers } from './sample-explainers.ts';
import { speakLine } from './speak-line.ts';
import { subtitles } from './subtitles.ts';

const API = '/api/v1';
/**
 * "short" is drawn like "portrait" and differs only in how long it may be.
 */
const SHAPES = ['landscape', 'portrait', 'short'];
const MOST_SECONDS = 1200;
/** Where short films are shown, they may be no longer. */
const SHORT_SECONDS = 180;
/** More letters than are read aloud in the longest film. */
const MOST_SPOKEN = 50_000;
/**
 * How long each stage of a redraw lasts when the options set no other pace.
 */
const DRAWING_MS = 1500;
const READERS: readonly Role[] = ['VIEWER'];

/**
 * An explainer as it was when a request read it. The record was parsed from this html, so both
 * belong to the same version, even if the page is edited while a film is being made.
 */
interface Explainer {
  workspace: Workspace;
  /** Its path below the workspace. */
  rel: string;
  html: string;
  record: ExplainerRecord;
}

/**
 * The result is there from the start; the stage decides when it is handed out.
 */
interface Redraw {
  personId: string;
  filePath: string;
  stage: string;
  result: Redrawn | null;
}

/**
 * Sets up the routes around state that lives in memory: films and jobs, posters, and redraws.
 * Requests first go through placeOf or explainerAt, which turn a path into a place that this
 * person may use, or through the id of something they began. Long work runs on as a job whose id
 * is answered at once.
 */
export async function motionArea({ workspaces, rooms, hiddenPages, options }: World): Promise<Area> {
  await addSampleExplainers(workspaces);
  const films = new ExplainerFilms(hiddenPages, join(options.built, 'static'), options.filmPictures);
  const jobs = new FilmJobs();
  // Holds promises, not pictures, so that two requests at the same time share one drawing.
  const posters = new Map<string, Promise<Uint8Array>>();
  const redraws = new Map<string, Redraw>();

  // The first part of the path is the workspace's address. An unknown workspace and one the person
  // doesn't belong to get the same 404, so the answer doesn't tell which it was. Whoever only
  // reads gets 403 when writing is asked for.
  function placeOf(
    path: unknown,
    { person }: PersonsCall,
    writes = false,
  ): { workspace: Workspace; rel: string } {
    const workspace = workspaces.find(({ slug }) => slug === String(path).split('/')[0]);
    const role = workspace?.roles[person.id];
    if (!workspace || !role) throw new Refused(404, 'not_found');
    if (writes && READERS.includes(role)) throw new Refused(403, 'forbidden');
    return { workspace, rel: workspace.store.relOf(path) };
  }

  async function explainerAt(path: unknown, call: PersonsCall, writes = false): Promise<Explainer> {
    const { workspace, rel } = placeOf(path, call, writes);
    // If people have the page open, their edits have to be stored before the file is read, or the
    // film would show an older version.
    await (await rooms.find(workspace, rel))?.stored();
    const html = await workspace.store.read(rel).catch(() => null);
    if (html === null) throw new Refused(404, 'not_found');
    const record = recordIn(html);
    if (!record) throw new Refused(400, 'not_an_explainer');
    return { workspace, rel, html, record };
  }

  // A file that is missing or closed becomes null, so one bad name in the page doesn't reject the
  // whole film.
  const filesBeside = (explainer: Explainer) => (file: string) => readBeside(explainer, file).catch(() => null);

  // Place, version, shape and captions, joined by dots. Since "short" and "portrait" give the same
  // pictures, they share one film: both end in ".portrait.off" when captions are off.
  const nameOf = (explainer: Explainer, shape: string, captions: string) =>
    `${placeKey(explainer)}.${keyOf(explainer.html)}.${shape === 'landscape' ? shape : 'portrait'}.${captions}`;

  function film(explainer: Explainer, shape: string, captions: string, job: FilmJob): Promise<ExplainerFilm> {
    const { html, record } = explainer;
    // scriptOf gives sound only to scenes whose clip still fits their words. An explainer in which
    // no clip fits counts as silent, and gets captions even if they weren't asked for.
    const isSilent = !scriptOf(record).scenes.some(({ audio }) => audio);
    // Looked up again when the job's turn comes: two jobs for the same film may have waited one
    // behind the other, and the second then takes what the first has made.
    return jobs.filmNamed(nameOf(explainer, shape, captions), () =>
      films.film({
        html,
        shape,
        file: filesBeside(explainer),
        signal: job.stop.signal,
        captions: captions === 'on' || isSilent,
        // Written straight into the job, where the next question about its progress reads it.
        tell: (phase, done, total) => Object.assign(job, { phase, done, total }),
      }),
    );
  }

  function posterOf(explainer: Explainer, shape: string): Promise<Uint8Array> {
    const name = `${placeKey(explainer)}.${keyOf(explainer.html)}.${shape}`;
    const known = posters.get(name);
    if (known) return known;
    const drawing = films.poster({ html: explainer.html, shape, file: filesBeside(explainer) });
    posters.set(name, drawing);
    // A failed drawing is forgotten, so the next request tries again. Those who wait for this one
    // still get its error.
    drawing.catch(() => posters.delete(name));
    return drawing;
  }

  function jobOf(call: PersonsCall): FilmJob {
    const job = jobs.find(call.param('id'), call.person.id);
    if (!job) throw new Refused(404, 'not_found');
    return job;
  }

  // Checks come first, then a film that is already there is answered at once; only otherwise does
  // a job begin. The explainer read here is the one that gets filmed, whatever is written into the
  // page while the job waits.
  async function beginExport(call: PersonsCall): Promise<ExportBegun> {
    const { filePath, shape, captions } = await call.json();
    const explainer = await explainerAt(filePath, call);
    if (!SHAPES.includes(String(shape))) throw new Refused(400, 'bad_shape');
    const seconds = durationOf(timelineOf(scriptOf(explainer.record)));
    // A film of 200 seconds is refused as "short" but allowed as "portrait", although both would
    // look the same.
    if (seconds > (shape === 'short' ? SHORT_SECONDS : MOST_SECONDS)) throw new Refused(400, 'export_too_long');
    const choice = [String(shape), captions === 'on' ? 'on' : 'off'] as const;
    const name = nameOf(explainer, ...choice);
    const made = jobs.made(name);
    if (made) {
      // The path goes along with the name because readyFilm checks again who may have the film.
      const query = new URLSearchParams({ film: name, path: String(filePath) });
      const downloadUrl = `${API}/motion/exports/download?${query}`;
      return { state: 'done', file: { bytes: made.bytes.length, downloadUrl } };
    }
    return { id: jobs.begin(call.person.id, (job) => film(explainer, ...choice, job)).id };
  }

  // Knowing a film's name isn't enough: the path must be one that this person may read, and its
  // key must be the one the name begins with. The version isn't compared, so a film stays
  // available after its page was edited, until newer films push it out.
  function readyFilm(call: PersonsCall): ExplainerFilm {
    const name = call.query.get('film') ?? '';
    const made = jobs.made(name);
    if (!made || !name.startsWith(`${placeKey(placeOf(call.query.get('path'), call))}.`))
      throw new Refused(404, 'not_found');
    return made;
  }

  // A job has no film while it waits or runs, nor after it failed; all of these are answered with
  // 404.
  function finishedFilm(call: PersonsCall): ExplainerFilm {
    const made = jobOf(call).film;
    if (!made) throw new Refused(404, 'not_found');
    return made;
  }

  // Makes a film and a still of one explainer and lays copies of them for another page. The
  // explainer need only be readable, but the page must be writable, and this is checked both now
  // and when the film is ready.
  async function prepareEmbed(call: PersonsCall) {
    const { explainerPath, pagePath } = await call.json();
    const explainer = await explainerAt(explainerPath, call);
    const { workspace, rel } = placeOf(pagePath, call, true);
    const { store } = workspace;
    // Taken before the job begins and asked only after the film, so that the copies go by where
    // the page is by then.
    const pageNow = store.following(rel);
    const job = jobs.begin(call.person.id, async (running) => {
      const made = await film(explainer, 'landscape', 'off', running);
      const poster = await posterOf(explainer, 'landscape');
      // Drawing the still takes no signal, so a job stopped meanwhile has to be caught here,
      // before anything is written.
      running.stop.signal.throwIfAborted();
      const page = pageNow();
      // Whoever wanted it may only read there by now.
      placeOf(store.keyOf(page), call, true);
      // Nothing is laid where a page was that has been deleted.
      await store.fileAt(page);
      // The key is that of the html that was filmed, not of what the page may hold by now.
      const copies = { film: made, poster, key8: keyOf(explainer.html) };
      running.embed = await placeCopies(store, page, copies);
      return made;
    });
    return { id: job.id };
  }

  // Speaks the scenes whose recording is missing or says other words. All lines are spoken and
  // kept in memory before the first file is written, so when one fails the page and its folder
  // stay as they were.
  async function revoice(call: PersonsCall) {
    const explainer = await explainerAt((await call.json()).filePath, call, true);
    const { html, record } = explainer;
    if (html.includes('data-lxm-narration="off"')) return { revoiced: [] };
    const voice = voiceOf(html);
    // A scene without a clip counts as well, since undefined never equals a hash. Scenes with
    // nothing but spaces to say are passed over.
    const stale = record.scenes.filter(
      ({ narration, clips }) => narration?.trim() && clips?.for !== narrationHash(narration),
    );
    // Only what has to be spoken now is counted: a long explainer with one changed line passes.
    const letters = stale.reduce((sum, { narration }) => sum + narration!.length, 0);
    if (letters > MOST_SPOKEN) throw new Refused(429, 'too_long');
    const clips = new Map<string, SceneClip>();
    const sounds = new Map<string, Uint8Array>();
    for (const { id, narration } of stale) {
      const line = await speakLine(narration!, record.lang, voice).catch(() => null);
      if (!line) throw new Refused(503, 'voice_unavailable');
      const said = narrationHash(narration!);
      const src = clipFile(id, narration!, voice);
      sounds.set(src, line.bytes);
      // The hash ties the clip to the words that were sent, so withClips can leave it out if the
      // scene says something else by then.
      clips.set(id, { for: said, src, dur: line.seconds });
    }
    // Their right to write there may have ended meanwhile.
    const mayWrite = () => placeOf(explainer.workspace.store.keyOf(explainer.rel), call, true);
    return { revoiced: clips.size > 0 ? await putIn(clips, sounds, explainer, mayWrite) : [] };
  }

  /** Speaking takes a while: the page may have another name since, and other words. Answers which scenes were spoken. */
  async function putIn(
    clips: ReadonlyMap<string, SceneClip>,
    sounds: ReadonlyMap<string, Uint8Array>,
    { workspace, rel: before, html: spokenFor }: Explainer,
    mayWrite: () => unknown,
  ): Promise<string[]> {
    const { store } = workspace;
    mayWrite();
    // Tries again for as long as somebody else's save comes in between. Each round finds the
    // page's place, reads its newest text and fits the clips to it, so nobody's edit is
    // overwritten.
    for (;;) {
      const rel = await placeNow(workspace, before);
      try {
        return await rooms.savedBy(workspace, rel, async () => {
          const { text, revision } = await store.readWithRevision(rel).catch(() => {
            throw new Refused(404, 'not_found');
          });
          // The voice is the one that spoke. If the page has chosen another since, no clip fits
          // and nothing is written.
          const { html, spoken } = withClips(text, clips, voiceOf(spokenFor));
          if (spoken.length === 0) return [];
          // The sounds are written before the page that names them, so a reader of the new page
          // finds each of them there.
          for (const [src, bytes] of sounds) {
            await store.write(fileBeside(store, rel, src), bytes);
          }
          // The revision read above goes along, so a page that has changed since then is a
          // conflict and not a loss.
          await store.write(rel, html, revision);
          return spoken;
        });
      } catch (error) {
        // Only a conflict is worth another round; a page that is gone or a write that failed goes
        // to the caller.
        if (!(error instanceof RevisionConflict)) throw error;
      }
    }
  }

  async function beginRedraw(call: PersonsCall) {
    const { filePath, sceneId } = await call.json();
    const { record } = await explainerAt(filePath, call, true);
    const scene = record.scenes.find(({ id }) => id === sceneId);
    // Worked out at once, so a scene that is unknown or can't be redrawn is refused before any
    // redraw begins.
    const result = scene && redrawn(scene, record.theme);
    if (!result) throw new Refused(404, 'not_found');
    // One redraw at a time for each path, whoever asks. Those that are done don't count, so the
    // same page can be redrawn again.
    if ([...redraws.values()].some((one) => one.filePath === filePath && one.stage !== 'done'))
      throw new Refused(409, 'busy');
    const id = randomUUID();
    const redraw: Redraw = { personId: call.person.id, filePath: String(filePath), stage: '', result };
    redraws.set(id, redraw);
    // Not awaited: the request gets its id at once, and the stages move on by themselves until the
    // last one opens the result.
    void (async () => {
      for (const stage of REDRAW_STAGES) {
        redraw.stage = stage;
        await (options.explainerPace?.() ?? new Promise((resolve) => setTimeout(resolve, DRAWING_MS)));
      }
      redraw.stage = 'done';
    })();
    return { id, sceneId: String(sceneId) };
  }

  return {
    routes: {
      'POST /motion/exports': asked(beginExport),
      'GET /motion/exports/:id': asked((call) => readingOf(jobOf(call))),
      'POST /motion/exports/:id/cancel': asked((call) => {
        // Looking the job up first means that only the person who began it can stop it.
        jobs.cancel(jobOf(call));
        return {};
      }),
      'GET /motion/exports/:id/file': asked((call) => fileAnswer(finishedFilm(call))),
      'GET /motion/exports/:id/captions': asked((call) => subtitleAnswer(finishedFilm(call), call)),
      'GET /motion/exports/download': asked((call) => fileAnswer(readyFilm(call))),
      'GET /motion/exports/captions': asked((call) => subtitleAnswer(readyFilm(call), call)),
      'GET /motion/poster': asked(async (call) => {
        const explainer = await explainerAt(call.query.get('path'), call);
        // Unlike an export, a still takes any unknown shape as landscape.
        const shape = call.query.get('shape') === 'portrait' ? 'portrait' : 'landscape';
        return new Response(new Uint8Array(await posterOf(explainer, shape)), {
          headers: { 'content-type': 'image/jpeg' },
        });
      }),
      'GET /motion/embeds/state': asked(async (call) => {
        // A page that is gone, closed to this person or no explainer is an ordinary answer here,
        // not an error; anything unexpected still goes up.
        try {
          return { exists: true, key8: keyOf((await explainerAt(call.query.get('path'), call)).html) };
        } catch (error) {
          if (error instanceof Refused) return { exists: false, key8: null };
          throw error;
        }
      }),
      'POST /motion/embeds/prepare': asked(prepareEmbed),
      'POST /motion/embeds/prune': asked(async (call) => {
        const { pagePath, key8 } = await call.json();
        const { workspace, rel } = placeOf(pagePath, call, true);
        // The key comes from the request and chooses what is removed, so it must look like one
        // that keyOf makes: eight hexadecimal digits.
        if (!/^[0-9a-f]{8}$/i.test(String(key8))) throw new Refused(400, 'bad_key');
        await rooms.stored({ workspace, rel: '' });
        return { removed: await pruneCopies(workspace.store, rel, String(key8)) };
      }),
      'POST /motion/revoice': asked(revoice),
      'POST /motion/redraw': asked(beginRedraw),
      'GET /motion/redraw/:id': asked((call) => {
        const redraw = redraws.get(call.param('id'));
        // An unknown id has no person and fails the same comparison as somebody else's redraw.
        if (redraw?.personId !== call.person.id) throw new Refused(404, 'not_found');
        return redraw.stage === 'done'
          ? { state: 'done', ...redraw.result }
          : { state: 'running', stage: redraw.stage };
      }),
    } satisfies RoutesFor<MotionRoutes> & Routes,
    end: () => jobs.end(),
  };
}

/**
 * Another page may read the same, with other sounds and pictures beside it, or have the same short key: each has films of its own, for
 * those who see it.
 */
function placeKey({ workspace, rel }: Pick<Explainer, 'workspace' | 'rel'>): string {
  // Built on the workspace's id and not its address, so films outlast a new address. A page that
  // is moved within the workspace gets another key, and its films are made anew.
  return hash('sha256', `${workspace.id}/${rel}`).slice(0, 32);
}

/** Its code tells screens why. */
class Refused extends Error {
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string) {
    super(code);
    this.status = status;
    this.code = code;
  }
}

/**
 * Wraps a route for people who are signed in. Code further down can throw Refused from any depth
 * and have it become a JSON answer with its status; other errors pass through untouched.
 */
const asked = <Answer>(answer: (call: PersonsCall) => Answer | Promise<Answer>) =>
  signedIn(async (call) => {
    try {
      return await answer(call);
    } catch (error) {
      if (!(error instanceof Refused)) throw error;
      const { status, code } = error;
      return Response.json({ statusCode: status, message: code, code }, { status });
    }
  });

function readingOf({ id, state, phase, done, total, code, embed, film }: FilmJob) {
  const file = film && { bytes: film.bytes.length, downloadUrl: `${API}/motion/exports/${id}/file` };
  // The state decides, not the film: a cancelled job may hold a finished film, and no file is
  // offered for it.
  return { state, phase, done, total, code, embed, ...(state === 'done' && file) };
}

function fileAnswer({ bytes, script }: ExplainerFilm): Response {
  return new Response(new Uint8Array(bytes), {
    headers: { 'content-type': 'video/mp4', 'content-disposition': attachment(`${script.title}.mp4`) },
  });
}

function subtitleAnswer({ phrases, script }: ExplainerFilm, { query }: PersonsCall): Response {
  // Anything other than "vtt", also no format at all, gives "srt".
  const format = query.get('format') === 'vtt' ? 'vtt' : 'srt';
  return new Response(subtitles(phrases, format), {
    headers: {
      'content-type': format === 'vtt' ? 'text/vtt; charset=utf-8' : 'application/x-subrip; charset=utf-8',
      'content-disposition': attachment(`${script.title}.${format}`),
    },
  });
}

function attachment(name: string): string {
  // The name is percent-encoded as UTF-8, because a header can't carry all letters as they are:
  // "Café.mp4" becomes "Caf%C3%A9.mp4".
  return `attachment; filename*=UTF-8''${encodeURIComponent(leafOf(name))}`;
}
