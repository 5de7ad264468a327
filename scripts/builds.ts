// What is built, and where it goes. The desktop program serves `dist/app` as its screens and `dist/static` below
// /static/; it writes the scripts of `dist/bridges` into the pages of its windows.
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import type { InlineConfig, Plugin } from 'vite';
import { DOCUMENT_DRAWING_CSS, NARROW_DRAWING_CSS } from '#shared/draw/narrow-drawing-css.ts';
import { SHAPE_WORDS_CSS } from '#shared/draw/shape-words-css.ts';
import { CAPTURE_SCRIPT } from '#shared/exports/capture-routines.ts';
import { EQUATION_PAGE_CSS } from '#shared/math/equation-css.ts';
import { VIDEO_SCRIPT } from '#shared/motion/video/page-routines.ts';
import { credits } from './credits.ts';
import { demoPage } from './demo-page.ts';
import { feedAhead } from './feed-ahead.ts';
import { BUNDLE_GROUPS, bundleFirstScreens, FIRST_BUNDLES, firstScreenAhead } from './first-bundles.ts';
import { DIST, ROOT } from './folders.ts';
import { largePdfs } from './large-pdfs.ts';
import { latePatterns } from './late-patterns.ts';
import { lexicon } from './lexicon.ts';
import { motionFiles } from './motion-files.ts';
import { plainStrings } from './plain-strings.ts';
import { readerWords } from './reader-words.ts';
import { textsAhead } from './texts-ahead.ts';
import { textsWithCode } from './texts-with-code.ts';
import { typefaces } from './typefaces.ts';

const desktop = join(ROOT, 'apps/desktop');

/** The application shell in one file, and each screen in its own, which loads when it is first opened. */
const app: InlineConfig = {
  root: join(desktop, 'app'),
  plugins: [
    textsWithCode(),
    react(),
    bundleFirstScreens(),
    withoutOldAssets(),
    firstScreenAhead(),
    textsAhead(),
    feedAhead(),
    demoPage(),
    largePdfs(),
    plainStrings(FIRST_BUNDLES),
    kitPageWhileWatching(),
  ],
  // Workers load their libraries when they need them, as screens do.
  worker: { format: 'es', plugins: () => [largePdfs()] },
  build: {
    outDir: join(DIST, 'app'),
    emptyOutDir: false,
    assetsInlineLimit: 0,
    // At each lazy import, the shell would name every file that it needs. The app's screens are fetched ahead of their first use;
    // visitors wait for these two.
    modulePreload: {
      resolveDependencies: (file, needed, { hostType }) =>
        hostType === 'html' || /\/(?:outer-auth|feed-screen)-/.test(file) ? needed : [],
    },
    // The first with light-dark(). Rewritten for older ones, it ignores the colour scheme of a part of the screen.
    cssTarget: ['chrome123', 'firefox120', 'safari17.5'],
    rolldownOptions: {
      // What the start leaves for later may be needed at once by the screen that comes first.
      // Notes to React's compiler at the top of a package's file mean nothing in a bundle.
      checks: { ineffectiveDynamicImport: false, moduleLevelDirective: false },
      output: {
        codeSplitting: { groups: BUNDLE_GROUPS },
      },
    },
  },
};

/** The files that run alone beside the shell: two small pages and the service worker, at the root of the site. */
const besideTheApp = [
  classicScript('app/standalone/service-worker/start.ts', 'app', 'sw.js'),
  classicScript('app/standalone/touch-lab/start.ts', 'app', 'touch-lab.js'),
  classicScript('app/standalone/auth-probe/start.ts', 'app', 'auth-probe.js', {
    publicDir: join(desktop, 'app/standalone/pages'),
  }),
];

/** The service puts a phone's program before the app, for whoever tries what only phones can do. */
const scriptedPhone = [
  classicScript('app/standalone/scripted-phone/start.ts', 'static', 'scripted-phone.js'),
  classicScript('app/standalone/scripted-phone/bar.ts', 'static', 'scripted-phone-bar.js'),
];

/** Opens photos that somebody hands out by a link. Its library of seals is there before it starts. */
const photoLink = moduleScript('apps/desktop/app/standalone/photo-link/start.ts', 'photo-link.js');

/** The window in which people choose files of their Drive. */
const drivePicker = moduleScript('apps/desktop/app/standalone/drive-picker/start.ts', 'drive-picker.js');

/** The page runtime, with the stylesheets and small players that pages link. */
const pageRuntime: InlineConfig = {
  ...classicScript('page-runtime/start-runtime.ts', 'static', 'iframe-preload.js', {
    publicDir: join(desktop, 'page-runtime/page-styles'),
    emptyOutDir: true,
  }),
  plugins: [
    latePatterns(),
    plainStrings(),
    withoutFirstPurifier(),
    typefaces(),
    lexicon(),
    readerWords(),
    credits(),
    withLooks({
      'doc/doc-widget.css': EQUATION_PAGE_CSS + DOCUMENT_DRAWING_CSS + SHAPE_WORDS_CSS,
      'presentation/presentation-widget.css': EQUATION_PAGE_CSS + SHAPE_WORDS_CSS,
      'draw/draw-widget.css': NARROW_DRAWING_CSS + SHAPE_WORDS_CSS,
    }),
  ],
};

/** Fetched by the page runtime for the first formula. */
const texConverter = moduleScript('shared/math/tex-to-mathml.ts', 'tex-converter.js');

/** Presents the decks that load it. */
const deckPlayer = classicScript(
  'page-runtime/deck-player/start-player.ts',
  'static/presentation',
  'presentation-widget.js',
);

/** Drawn into a document frame by a script of its own, when the page may be commented on. */
const commentWidget = classicScript(
  'page-runtime/comment-widget/start-widget.ts',
  'static',
  'comment-widget.js',
);

/** Pages with forms link these two: the client that stores answers, and what binds the forms to it. */
const dataRuntime = [
  classicScript('page-runtime/data-runtime/start-client.ts', 'static', 'lx-data-client.js'),
  classicScript('page-runtime/data-runtime/start-reactive.ts', 'static', 'lx-reactive-runtime.js'),
];

/** Previews with forms load it: the page runtime, which keeps their answers while a page is edited, isn't there. */
const formCapture = classicScript(
  'page-runtime/documents/forms/start-preview-capture.ts',
  'static',
  'lx-form-capture.js',
);

/** Published pages with forms load it: what no script of the page sends is kept with the page. */
const siteForms = classicScript(
  'page-runtime/documents/forms/start-site-forms.ts',
  'static',
  'lx-site-forms.js',
);

/** Loaded by pages whose films, sounds and pictures can be given another source. */
const mediaEditor = classicScript('app/standalone/media-editor/start.ts', 'static', 'lx-media-editor.v1.js');

/** Draws a picture's adjustments in a hidden page, when they are saved. */
const picturePainter = classicScript('app/standalone/picture-painter/start.ts', 'static', 'picture-painter.js');

/** Plays explainers, in their own pages and in the app. */
const motionPlayer: InlineConfig = {
  ...classicScript('page-runtime/motion-player/start-player.ts', 'static/motion', 'lx-motion.js'),
  plugins: [motionFiles()],
};

/** Pages with a recorder link it: their readers record themselves there. */
const audioRecorder = classicScript(
  'page-runtime/audio-recorder/start-recorder.ts',
  'static',
  'lx-audio-runtime.js',
);

/** Run in the hidden page of an export, to lay it out and read it. */
const exportCapture = classicScript('page-runtime/exports/start-capture.ts', 'static', CAPTURE_SCRIPT);

/** Run in the hidden pages of a film, to read and direct what it shows, and to encode it. */
const filmedPage = classicScript('../../shared/motion/video/dom/start-script.ts', 'static', VIDEO_SCRIPT);

/** Each draws one kind of block in the pages that have one; `shared/page/drawn-blocks.ts` names them. */
const drawnBlocks = [
  classicScript('page-runtime/drawn-blocks/start-gallery.ts', 'static', 'lx-gallery.js'),
  classicScript('page-runtime/drawn-blocks/start-live-data.ts', 'static', 'lx-live-data.js'),
  classicScript('page-runtime/drawn-blocks/start-booking.ts', 'static', 'profile-card-booking.js'),
];

const bridges = ['main-window', 'cloud-view', 'local-view', 'teammate'].map((name) =>
  classicScript(`bridges/${name}.ts`, 'bridges', `${name}.js`),
);

export const BUILDS: InlineConfig[] = [
  app,
  ...besideTheApp,
  pageRuntime,
  texConverter,
  deckPlayer,
  commentWidget,
  ...dataRuntime,
  formCapture,
  siteForms,
  mediaEditor,
  picturePainter,
  ...scriptedPhone,
  photoLink,
  drivePicker,
  exportCapture,
  filmedPage,
  motionPlayer,
  audioRecorder,
  ...drawnBlocks,
  ...bridges,
].map(withoutAdvice);

/** How long the bundler took and how large files are is no news at somebody's first start: the benches watch both. */
function withoutAdvice(config: InlineConfig): InlineConfig {
  const { rolldownOptions } = config.build ?? {};
  const checks = { ...rolldownOptions?.checks, bundlerTimings: false };
  return {
    ...config,
    // The bundles of workers ask for themselves.
    worker: { ...config.worker, rolldownOptions: { checks } },
    build: {
      ...config.build,
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      rolldownOptions: { ...rolldownOptions, checks },
    },
  };
}

/** One module, which pages load or import by its address. */
function moduleScript(entry: string, name: string): InlineConfig {
  return {
    root: ROOT,
    publicDir: false,
    build: {
      outDir: join(DIST, 'static'),
      emptyOutDir: false,
      rolldownOptions: {
        input: join(ROOT, entry),
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: name },
      },
    },
  };
}

/** One classic script, so that it runs before the page's own scripts. */
function classicScript(
  entry: string,
  folder: string,
  name: string,
  more: { publicDir?: string; emptyOutDir?: boolean } = {},
): InlineConfig {
  return {
    root: desktop,
    publicDir: more.publicDir ?? false,
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      outDir: join(DIST, folder),
      emptyOutDir: more.emptyOutDir ?? false,
      lib: { entry: join(desktop, entry), name: 'lx', formats: ['iife'], fileName: () => name },
    },
  };
}

/** Pages that link one of these stylesheets need no other for the equations and drawings in them. */
function withLooks(looks: Readonly<Record<string, string>>): Plugin {
  return {
    name: 'with-looks',
    writeBundle() {
      for (const [sheet, look] of Object.entries(looks)) {
        const own = readFileSync(join(desktop, 'page-runtime/page-styles', sheet), 'utf8');
        writeFileSync(join(DIST, 'static', sheet), own + look);
      }
    },
  };
}

/** The library makes one for whoever imports it. The page runtime makes its own, once there is something to purify. */
function withoutFirstPurifier(): Plugin {
  return {
    name: 'without-first-purifier',
    transform: {
      filter: { id: /\/dompurify\// },
      handler(code) {
        const late = code.replace(/= createDOMPurify\(\);/, '= createDOMPurify({});');
        if (late === code) this.error('dompurify makes its first purifier in another way');
        return { code: late, map: null };
      },
    },
  };
}

/** Assets are named after what they hold, so old ones would pile up. The files beside them are of other builds. */
function withoutOldAssets(): Plugin {
  return {
    name: 'without-old-assets',
    renderStart({ dir }) {
      if (dir) rmSync(join(dir, 'assets'), { recursive: true, force: true });
    },
  };
}

/** `npm run dev` has one page more than the program that people get: /__kit, with every piece of the kit. */
function kitPageWhileWatching(): Plugin {
  return {
    name: 'kit-page-while-watching',
    config: ({ build }) => (build?.watch ? { define: { 'import.meta.env.MODE': '"development"' } } : null),
  };
}
