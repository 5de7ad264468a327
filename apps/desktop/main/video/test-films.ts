// For tests: a workspace whose films are made as in the program, by a real browser. The voice is a tone as long as the
// words, with the silence around it that speech engines leave.
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { wavBytes } from '#shared/motion/sound/wav.ts';
import { VIDEO_SCRIPT } from '#shared/motion/video/page-routines.ts';
import { ROOT } from '../../../../scripts/folders.ts';
import { findBrowser } from '../../platform/find-browser.ts';
import { HiddenPages } from '../../platform/windows/hidden-pages.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { videoService } from './video-service.ts';
import type { VideoSpeech } from './voices.ts';

interface FilmAnswer {
  status: number;
  headers: Record<string, string>;
  // biome-ignore lint/suspicious/noExplicitAny: each route answers something else
  json: any;
  bytes: Buffer;
}

export interface TestFilms {
  /** The workspace folder. */
  root: string;
  store: LocalStore;
  put(path: string, content: string | Uint8Array): void;
  ask(method: string, path: string, body?: object): Promise<FilmAnswer>;
  /** Nobody speaks while it is null. */
  speech: VideoSpeech | null;
  /** What a model answers when it is asked how slides move. */
  design: ((task: string) => string) | null;
  log: string[];
  end(): Promise<void>;
}

/**
 * Lies before the tone and again after it, so each spoken file is 0.6 s longer than its words.
 */
export const SILENCE_SECONDS = 0.3;

/** `built` is the folder of the program's scripts and styles, where they have been built. */
export async function startFilms(built?: string): Promise<TestFilms> {
  // Workspace, browser profile, spoken files and any scripts built here all lie in this one
  // folder, so that end() can remove them together.
  const folder = mkdtempSync(join(tmpdir(), 'lx-films-'));
  const staticRoot = built ?? (await buildScripts(join(folder, 'static')));

  const root = join(folder, 'work');
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  const pages = new HiddenPages({
    program: findBrowser(),
    profile: join(folder, 'profile'),
    windowBrowser: () => null,
  });
  // This object and the api below refer to each other. That works because ask() only reads api
  // when it is called, after startFilms has set it.
  const films: TestFilms = {
    root,
    store,
    speech: toneSpeech(folder),
    design: null,
    log: [],
    // Writes straight to the disk, not through the store, and makes missing folders on the way.
    put(path, content) {
      mkdirSync(dirname(join(root, path)), { recursive: true });
      writeFileSync(join(root, path), content);
    },
    async ask(method, path, body) {
      const url = new URL(`http://app/api/v1/slides-video/${path}`);
      // The body goes in as JSON bytes, as a request would bring it; without one it stays
      // undefined.
      const answer = await api.handle({ method, url, body: body && Buffer.from(JSON.stringify(body)) });
      // Response takes a string, bytes or a stream alike, so every kind of answer can be read in
      // full here.
      const bytes = Buffer.from(await new Response(answer.body).arrayBuffer());
      const isJson = answer.headers['Content-Type']?.startsWith('application/json');
      const { status, headers } = answer;
      return { status, headers, json: isJson ? JSON.parse(bytes.toString()) : null, bytes };
    },
    async end() {
      // The browser has to end first, since its profile lies in the folder. The retries are for
      // files that the system still holds for a moment.
      await pages.end();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });
    },
  };
  const api = new LocalApi({
    store,
    identity: () => ({ user: null, cloudWorkspaces: [], localName: 'Here', seenAnnouncements: [] }),
    preloadPath: join(staticRoot, 'iframe-preload.js'),
    staticRoot,
    services: [
      videoService({
        store,
        staticRoot,
        // There are no attachments here, so reading an upload as a source ends in 'source_gone'.
        uploadFile: async () => null,
        speechFits: () => false,
        onQuit: () => {},
        // Speech and design are read from films whenever they are asked for, so a test can change
        // them between two requests. A design of null is passed on as null and not wrapped in a
        // function.
        speech: () => films.speech,
        designMotion: () => films.design && (async (task) => films.design!(task)),
        openHiddenPage: (options) => pages.open(options),
        log: (line) => films.log.push(line),
      }),
    ],
  });
  return films;
}

async function buildScripts(outDir: string): Promise<string> {
  // Loaded only here, so that a run with a folder of built scripts doesn't need Vite.
  const { build } = await import('vite');
  // Both builds write into one folder at the same time, so emptyOutDir has to stay false:
  // otherwise one could delete what the other has written. Each makes a single script that a page
  // can load without modules.
  const script = (entry: string, name: string) =>
    build({
      configFile: false,
      root: join(ROOT, 'apps/desktop'),
      logLevel: 'error',
      publicDir: false,
      build: {
        outDir,
        emptyOutDir: false,
        lib: { entry: join(ROOT, entry), name: 'lx', formats: ['iife'], fileName: () => name },
      },
    });
  await Promise.all([
    script('shared/motion/video/dom/start-script.ts', VIDEO_SCRIPT),
    script('apps/desktop/page-runtime/deck-player/start-player.ts', 'presentation/presentation-widget.js'),
  ]);
  cpSync(join(ROOT, 'apps/desktop/page-runtime/page-styles'), outDir, { recursive: true });
  return outDir;
}

/**
 * Each word takes a quarter of a second: four words make 1 s of tone and, with the silence, 1.6 s
 * or 35,280 samples. The length depends on the text alone, so tests can work it out.
 */
function toneSpeech(folder: string): VideoSpeech {
  const rate = 22_050;
  let spoken = 0;
  return {
    family: 'tone',
    async speak(text, _lang, _family, _voice, { signal } = {}) {
      signal?.throwIfAborted();
      const words = text.split(' ').length * 0.25;
      const data = Float32Array.from({ length: Math.round((words + 2 * SILENCE_SECONDS) * rate) }, (_, at) => {
        // Counted from the start of the tone, so it is negative during the silence before it.
        const time = at / rate - SILENCE_SECONDS;
        return time >= 0 && time < words ? 0.5 * Math.sin(2 * Math.PI * 440 * time) : 0;
      });
      // The number gives each call a file of its own; whoever asked may keep or remove it without
      // touching another.
      const path = join(folder, `spoken-${++spoken}.wav`);
      writeFileSync(path, wavBytes({ rate, data }));
      return { path };
    },
  };
}
