// Makes narrated films of the decks, pages and pictures on this computer, and nothing of them leaves it. One film is made
// at a time; plans and auditions go on beside it.

import { randomUUID } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { parentRel } from '#shared/files/local-key.ts';
import type { SourceInventory, VideoSource } from '#shared/motion/video/inventory.ts';
import {
  LONGEST_BRIEF,
  SLIDES_VIDEO_VERSION,
  type Storyboard,
  UPLOAD_PREFIX,
  type VideoSourceRef,
} from '#shared/motion/video/storyboard.ts';
import type {
  VideoJobResult,
  VideoJobStatus,
  VideoLimits,
  VideoPlan,
} from '#shared/motion/video/video-routes.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type DesktopHost, NoWindow } from '../../platform/host.ts';
import { errorAnswer, json, type LocalApiAnswer } from '../local-api/answers.ts';
import { readSpokenScript, spokenScriptTask, withSpokenScript } from './design/spoken-script.ts';
import { estimateSeconds } from './plan/estimate.ts';
import { NO_LIMIT, planStoryboard } from './plan/plan-storyboard.ts';
import { readSources } from './render/read-sources.ts';
import { sceneStills } from './render/stills.ts';
import { VideoSurface } from './render/surface.ts';
import { type FilmThread, startFilmThread } from './run/film-thread.ts';
import type { Narrator } from './run/narrate.ts';
import { makeFilm } from './run/run-job.ts';
import {
  failAs,
  isHiddenRel,
  readVideoSources,
  type SourceFiles,
  sourceRefs,
  VideoProblem,
} from './sources.ts';
import { CAST, DEVICE_LIMITS, isWithoutVoice, type VideoSpeech, voiceFor } from './voices.ts';

/** Asks the text AI on this computer; null when it has nothing to say. */
export type AskVideoModel = (task: string, signal: AbortSignal) => Promise<string | null>;

/**
 * SourceFiles brings relFromKey and readBytes, which surface() picks out by name. The members that
 * are functions answering null are asked again at each use, so a voice or model that appears later
 * is found without building LocalVideo anew.
 */
export interface LocalVideoDeps extends SourceFiles {
  /**
   * start() uses the key of the empty path as the prefix that a requested folder must begin with.
   */
  keyFromRel(rel: string): string;
  /** Whether a page may show a file, both by their paths. What was attached to a chat counts as a page at the top. */
  mayShow(page: string, file: string): Promise<boolean>;
  /** A place in the hidden app folder, for a file that is being written. */
  workPath(name: string): Promise<string>;
  /** Answers where a folder is by then: it may get another name while the film is made. */
  following(folder: string): () => string;
  /** Moves a finished file into a folder, under a name that is free there. Answers its path. */
  saveNew(folder: string, name: string, path: string): Promise<string>;
  staticRoot: string;
  openHiddenPage: DesktopHost['openHiddenPage'];
  log(line: string): void;
  /** Null when nothing speaks here. */
  speech(): VideoSpeech | null;
  /** Whether something that speaks could be installed. */
  speechFits(): boolean;
  /** Both null while there is no model. */
  writeScript?(): AskVideoModel | null;
  designMotion?(): AskVideoModel | null;
}

/**
 * One film from start() to its end. run() alone moves the state on: result and captions come with
 * 'done', code only with 'failed', and a cancelled job has neither.
 */
export interface VideoJob {
  id: string;
  state: VideoJobStatus['state'];
  progress: NonNullable<VideoJobStatus['progress']>;
  ctl: AbortController;
  result?: VideoJobResult;
  captions?: string;
  code?: string;
}

/**
 * Holds for the narrator's script and for motion design alike; after 45 seconds inWait() answers
 * null and the work goes on without the model.
 */
const SCRIPT_WAIT_MS = 45_000;
/**
 * In characters; a longer text is cut, not refused.
 */
const LONGEST_AUDITION = 300;

export class LocalVideo {
  /**
   * start() puts a job in and leaves it here when it ends, so its state and result can still be
   * read afterwards.
   */
  readonly jobs = new Map<string, VideoJob>();
  /**
   * Keeps pointing at the last job after it has ended, so whether a film is being made is told by
   * its state, not by null.
   */
  running: VideoJob | null = null;
  readonly #deps: LocalVideoDeps;

  constructor(deps: LocalVideoDeps) {
    this.#deps = deps;
  }

  /**
   * Speech is looked up at each call: 'ready' when something speaks, 'missing' when it could be
   * installed, 'none' when neither holds. Voices are listed only in the first case.
   */
  limits(): VideoLimits {
    const hasSpeech = this.#deps.speech() !== null;
    return {
      ...DEVICE_LIMITS,
      voices: hasSpeech ? CAST : [],
      private: true,
      speech: hasSpeech ? 'ready' : this.#deps.speechFits() ? 'missing' : 'none',
    };
  }

  sources(refs: readonly VideoSourceRef[]): Promise<VideoSource[]> {
    return readVideoSources(refs, this.#deps);
  }

  /**
   * Gives the hidden pages their way to files. relFromKey and mayShow are held back from what is
   * handed on and work only inside relOfKey, so each key a page asks for passes the same checks.
   */
  surface(refs: readonly VideoSourceRef[]): VideoSurface {
    const { relFromKey, readBytes, mayShow, ...files } = this.#deps;
    // An upload has no place in the workspace, so it gets the empty path, which counts as a page
    // at the top.
    const pages = new Map(
      refs.map(({ id, path }) => [id, path.startsWith(UPLOAD_PREFIX) ? '' : relFromKey(path)]),
    );
    // Null stands for a hidden file, one the page may not show, and a key that cannot be decoded,
    // such as '%zz', where decodeURIComponent throws. The await has to stay inside the try, or a
    // rejection from mayShow would escape it.
    const relOfKey = async (key: string, sourceId: string) => {
      try {
        const rel = relFromKey(decodeURIComponent(key));
        return isHiddenRel(rel) || !(await mayShow(pages.get(sourceId) ?? '', rel)) ? null : rel;
      } catch {
        return null;
      }
    };
    return new VideoSurface({ ...files, file: readBytes, relOfKey }, (id) => parentRel(pages.get(id) ?? ''));
  }

  /**
   * Reads the sources, drafts a storyboard from them, then gathers words and stills for it. It
   * makes no job and leaves `running` alone, which is why it can go on beside a film.
   */
  async plan(body: Record<string, unknown>): Promise<VideoPlan> {
    const refs = sourceRefs(body);
    // Thrown before the thread and the surface exist, so there is nothing to close yet.
    if (!refs.length) throw new VideoProblem('empty');
    const brief = oneLine(String(body.brief ?? '')).slice(0, LONGEST_BRIEF);
    const sources = await this.sources(refs);
    const thread = startFilmThread();
    const surface = this.surface(refs);
    const began = Date.now();
    try {
      const inputs = await thread.ask('prepare', sources);
      const inventories = await failAs('render_failed', readSources(surface, inputs));
      // The first source decides the language; `||` rather than `??` makes an empty one 'en' too.
      const voice = { role: CAST[0]!, lang: inventories[0]?.lang || 'en' };
      const draft = planStoryboard(inventories, brief, voice, NO_LIMIT);
      // Both start from the draft and neither needs the other, so the wait for the model is also
      // used for drawing. Stills belong to the draft's scenes, not to the reworded ones.
      const [storyboard, stills] = await Promise.all([
        this.spokenScript(draft, inventories),
        sceneStills(surface, inputs, draft),
      ]);
      this.#deps.log(
        `[slides-video] plan sources=${refs.length} scenes=${draft.scenes.length} ms=${Date.now() - began}`,
      );
      return {
        storyboard,
        stills,
        limits: this.limits(),
        estimateSeconds: Math.round(estimateSeconds(storyboard)),
        warnings: inputs.flatMap(({ ref, warnings }) =>
          warnings.map((warning) => ({ sourceId: ref.id, ...warning })),
        ),
        notes: Object.fromEntries(
          inventories.flatMap(({ source, slides }) => {
            // Slides 0 and 2 with the notes 'Hello' and '' become { 0: 'Hello' }. A source without
            // slides is left out, while a deck without any notes stays in as an empty object.
            const noted = slides?.filter(({ notes }) => notes).map(({ index, notes }) => [index, notes]);
            return noted ? [[source.id, Object.fromEntries(noted)]] : [];
          }),
        ),
      };
    } finally {
      // Runs after a failure as well, so a plan that breaks off leaves no thread or surface
      // behind.
      thread.end();
      await surface.close();
    }
  }

  /** The drafts as a narrator would say them, where a model answers in time. */
  async spokenScript(storyboard: Storyboard, inventories: readonly SourceInventory[]): Promise<Storyboard> {
    const write = this.#deps.writeScript?.();
    const known = new Map(inventories.map((inventory) => [inventory.source.id, inventory]));
    const asked = write ? spokenScriptTask(storyboard, known) : null;
    // Without a model, or with nothing to ask it, the drafts are returned as they are.
    if (!write || !asked) return storyboard;
    const began = Date.now();
    const reply = await inWait(write, asked.task);
    const written = reply ? readSpokenScript(reply, storyboard, known) : new Map<string, string>();
    this.#deps.log(
      `[slides-video] script asked=${asked.scenes.length} written=${written.size} ms=${Date.now() - began}`,
    );
    return withSpokenScript(storyboard, written);
  }

  /**
   * Progress is told only while the job runs and the result only once it is done. Captions stay in
   * the job and are not part of the answer.
   */
  status({ id, state, progress, result, code }: VideoJob): VideoJobStatus {
    return {
      id,
      state,
      ...(state === 'running' && { progress }),
      ...(state === 'done' && result && { result: { ...result, private: false } }),
      ...(code && { code }),
    };
  }

  /**
   * Answers at once with the job's id while run() goes on by itself. Nothing is awaited between
   * the test of `running` and its new value, so two requests cannot both get through; an await put
   * in between would break that.
   */
  start({ storyboard, folderPath }: Record<string, unknown>): LocalApiAnswer {
    // After stop() the state stays 'running' until run() has reached its catch, so a new film is
    // refused for that long.
    if (this.running?.state === 'running')
      return errorAnswer(409, 'A video is already being made', { code: 'video_busy' });
    if (!isStoryboard(storyboard)) return errorAnswer(400, 'Unknown storyboard', { code: 'bad_storyboard' });
    const job: VideoJob = {
      id: randomUUID(),
      state: 'running',
      ctl: new AbortController(),
      progress: { stage: 'queued', done: 0, total: 0 },
    };
    this.jobs.set(job.id, job);
    this.running = job;
    // A folder that is no string or lies outside the workspace is not an error: it becomes null,
    // and #folderFor() chooses the place.
    const isOwn = typeof folderPath === 'string' && folderPath.startsWith(this.#deps.keyFromRel(''));
    const folder = isOwn ? folderPath : null;
    // Not awaited, which is fine because run() turns its failures into the job's state.
    void this.run(job, storyboard, folder);
    return json(200, { id: job.id, state: job.state });
  }

  /**
   * Speaks one line as a sample and answers with the sound itself. A voice that was not found and
   * one that turns out to be absent while speaking get the same 503; other errors are passed on to
   * the caller.
   */
  async audition(body: Record<string, unknown>): Promise<LocalApiAnswer> {
    const { text = '', lang = 'en', voice = CAST[0] } = body;
    const line = oneLine(String(text)).slice(0, LONGEST_AUDITION);
    if (!line) return errorAnswer(400, 'Nothing to say', { code: 'empty' });
    const speech = this.#deps.speech();
    const found = speech && voiceFor(String(lang), String(voice), speech);
    const missing = () => errorAnswer(503, 'This voice is not on this computer', { code: 'voice_unavailable' });
    if (!found) return missing();
    const spoken = await speech.speak(line, found.lang, found.family, found.voice).catch((error) => {
      if (isWithoutVoice(error)) return null;
      throw error;
    });
    if (!spoken) return missing();
    const { path } = spoken;
    // The whole file is in memory before it is removed, so the removal need not be waited for and
    // its failure changes nothing in the answer.
    const bytes = await readFile(path);
    rm(path, { force: true }).catch(() => {});
    return {
      status: 200,
      headers: { 'Content-Type': 'audio/wav', 'Cache-Control': 'no-store' },
      body: new Uint8Array(bytes),
    };
  }

  /** Never fails: how it went stands in the job. */
  async run(job: VideoJob, storyboard: Storyboard, folderKey: string | null): Promise<void> {
    const { log, staticRoot, openHiddenPage, workPath, following, saveNew, keyFromRel, designMotion } =
      this.#deps;
    const { signal } = job.ctl;
    const began = Date.now();
    let thread: FilmThread | null = null;
    let surface: VideoSurface | null = null;
    // Looks at `thread` when it is called, not now, so the listener can stand before the thread
    // has been started.
    const stop = () => thread?.end();
    signal.addEventListener('abort', stop);
    try {
      // Sources whose scenes have all been left out are not read at all, and do not count when a
      // folder is chosen beside the first source.
      const shown = new Set(storyboard.scenes.filter(({ include }) => include).map(({ sourceId }) => sourceId));
      const refs = storyboard.sources.filter(({ id }) => shown.has(id));
      // Followed from the start but asked only when saving, so a folder renamed in the meantime
      // still receives the film.
      const folderNow = following(this.#folderFor(refs, folderKey));
      // A second, constant name for the thread: TypeScript does not keep a `let` narrowed to
      // non-null inside the inputs() callback.
      const own = (thread = startFilmThread());
      surface = this.surface(refs);
      const { result, captions } = await makeFilm(storyboard, {
        thread,
        surface,
        staticRoot,
        openHiddenPage,
        signal,
        log,
        inputs: async () => own.ask('prepare', await this.sources(refs)),
        narrator: this.#narratorFor(storyboard),
        // The job's signal goes along, so stopping the film also ends the wait for the model. Null
        // means there is no design to use.
        async designMotion(task) {
          const ask = designMotion?.();
          return ask ? inWait(ask, task, signal) : null;
        },
        workPath: await workPath(`${job.id}.mp4`),
        // saveNew() answers a path, but the result carries a key, as the rest of the interface
        // does.
        save: async (name, path) => keyFromRel(await saveNew(folderNow(), name, path)),
        tell: (stage, done, total) => (job.progress = { stage, done, total }),
      });
      Object.assign(job, { result, captions, state: 'done' });
    } catch (error) {
      // Ending the thread on abort can itself raise an error, so the signal is asked first:
      // whatever was thrown after an abort counts as cancelled and gets no code.
      job.state = signal.aborted ? 'cancelled' : 'failed';
      if (!signal.aborted) job.code = codeOf(error);
      const { message, cause } = error as Error;
      if (!signal.aborted) log(`[slides-video] ${job.code}: ${String(cause ?? message).slice(0, 100)}`);
    } finally {
      signal.removeEventListener('abort', stop);
      // After an abort this is the second call on the same thread, so end() has to bear being
      // called twice.
      thread?.end();
      await surface?.close();
      log(`[slides-video] job=${job.id.slice(0, 8)} ${job.state} ms=${Date.now() - began}`);
    }
  }

  /** Ends the film that is being made. */
  stop(): void {
    // Only gives the signal; run() sets the state and cleans up. With no job, or one that has
    // ended, nothing more happens.
    this.running?.ctl.abort();
  }

  /** As it was asked for; else beside the first source of the workspace, or at its top. */
  #folderFor(refs: readonly VideoSourceRef[], folderKey: string | null): string {
    const { relFromKey } = this.#deps;
    if (folderKey) return relFromKey(folderKey);
    const beside = refs.find(({ path }) => !path.startsWith(UPLOAD_PREFIX));
    return beside ? parentRel(relFromKey(beside.path)) : '';
  }

  /**
   * Null both when nothing speaks here and when no voice fits the storyboard; makeFilm() is then
   * handed no narrator, whereas audition() answers 503.
   */
  #narratorFor({ voice }: Storyboard): Narrator | null {
    const speech = this.#deps.speech();
    const found = speech && voiceFor(String(voice?.lang), String(voice?.role), speech);
    return found ? { speech, voice: found } : null;
  }
}

/**
 * Object() turns null and undefined into an empty object, so taking the fields out cannot throw
 * and the test simply fails.
 */
function isStoryboard(value: unknown): value is Storyboard {
  const { version, scenes, sources } = Object(value) as Record<string, unknown>;
  return version === SLIDES_VIDEO_VERSION && Array.isArray(scenes) && Array.isArray(sources);
}

/** Null when it takes too long or fails. */
async function inWait(ask: AskVideoModel, task: string, signal?: AbortSignal): Promise<string | null> {
  const late = new AbortController();
  const timer = setTimeout(() => late.abort(), SCRIPT_WAIT_MS);
  // Ends on whichever comes first, the caller's abort or the time limit. plan() gives no signal,
  // so there only the time counts.
  const ending = signal ? AbortSignal.any([signal, late.signal]) : late.signal;
  const ended = new Promise<null>((resolve) =>
    ending.addEventListener('abort', () => resolve(null), { once: true }),
  );
  try {
    // The race returns at the abort even if the model does not heed its signal. A rejection that
    // arrives later is already handled by the race.
    return await Promise.race([ask(task, ending), ended]);
  } catch {
    return null;
  } finally {
    // Otherwise a quick answer would leave the timer pending for the rest of the 45 seconds.
    clearTimeout(timer);
  }
}

/**
 * A VideoProblem names its own code; of the rest, only a missing window is told apart from a
 * failed rendering.
 */
function codeOf(error: unknown): string {
  if (error instanceof VideoProblem) return error.code;
  return error instanceof NoWindow ? 'no_browser' : 'render_failed';
}
