import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { appPage } from './apps/desktop/main/served-pages/app-page.ts';
import { inCurrentFrame } from './scripts/current-frame.ts';
import { ROOT } from './scripts/folders.ts';
import { pdfWords } from './scripts/pdf-words.ts';
import { TEST_BROWSER } from './scripts/test-browser.ts';
import { textsWithCode } from './scripts/texts-with-code.ts';
import { RUNNING_PAGE_PATH } from './shared/shell/running-page.ts';

// Three kinds of test: `*.test.ts` runs in Node, `*.browser.test.ts(x)` in a real Chromium, and the scenarios of `e2e`
// play the built program.
const IN_BROWSER = '**/*.browser.test.{ts,tsx}';
const SCENARIOS = 'e2e/**/*.test.ts';
const LEFT_OUT = ['**/node_modules/**', '**/dist/**'];

// Bundled ahead of the first test: a package met later would make the runner reload in the middle of a run.
const PACKAGES_IN_BROWSER = [
  'react',
  'react/jsx-runtime',
  'react/jsx-dev-runtime',
  'react-dom',
  'react-dom/client',
  'lucide-react',
  'markdown-it',
  'vitest-browser-react',
  'axe-core',
  'dompurify',
  'idiomorph',
  'socket.io-client',
  'yjs',
  'zod',
  'pdfjs-dist',
  '@xyflow/react',
  'docx-preview',
  'fflate',
  'entities',
  'entities/decode',
  'temml',
  '@e965/xlsx',
  'htmlparser2',
  'domhandler',
  'mediabunny',
  'libphonenumber-js/min',
  'uqr',
  'libsodium-wrappers-sumo',
];

/** Pages of other people run their scripts at an address of the app's host. */
const runningPages: Plugin = {
  name: 'running-pages',
  configureServer({ middlewares }) {
    middlewares.use(RUNNING_PAGE_PATH, async (_request, response) => {
      const answer = await appPage(new Request(`http://localhost${RUNNING_PAGE_PATH}`), async () =>
        Response.error(),
      );
      response.writeHead(answer.status, Object.fromEntries(answer.headers)).end(await answer.text());
    });
  },
};

/** Tests that start no program run in threads, which begin in half the time. Those of the teammate start whole computers. */
const IN_THREADS = ['shared', 'apps/desktop/app/!(teammate)', 'apps/desktop/page-runtime'].map(
  (place) => `${place}/**/*.test.ts`,
);

/** What a test waits for may come late on a busy machine. */
const PATIENT = { poll: { timeout: 30_000 } };
const PATIENT_WAITS = 'scripts/patient-waits.ts';

// Each test file has a process or thread of its own, and many start programs: all load the same code, compiled once.
process.env.NODE_COMPILE_CACHE ??= join(ROOT, 'node_modules/.cache/compiled');

export default defineConfig({
  test: {
    // Outside CI the machine is somebody's desk, too.
    maxWorkers: process.env.CI ? undefined : 3,
    projects: [
      // Capitals don't count on the command line: `--project node` runs both.
      inNode({ name: 'node', include: ['**/*.test.ts'], exclude: IN_THREADS, pool: 'forks' }),
      inNode({ name: 'Node', include: IN_THREADS, exclude: [], pool: 'threads' }),
      {
        test: {
          name: 'program',
          include: [SCENARIOS],
          exclude: LEFT_OUT,
          setupFiles: [PATIENT_WAITS],
          testTimeout: 120_000,
          expect: PATIENT,
          hookTimeout: 60_000,
        },
      },
      {
        plugins: [textsWithCode(), react(), runningPages],
        optimizeDeps: { include: PACKAGES_IN_BROWSER },
        test: {
          name: 'browser',
          include: [IN_BROWSER],
          exclude: LEFT_OUT,
          setupFiles: [PATIENT_WAITS, 'scripts/fresh-storage.ts', 'scripts/no-scripts-of-pages.ts'],
          // Laws over many random pages take half a minute on a busy machine.
          testTimeout: 120_000,
          expect: PATIENT,
          hookTimeout: 60_000,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: inCurrentFrame(playwright({ launchOptions: TEST_BROWSER })),
            instances: [{ browser: 'chromium' }],
            commands: { pdfWords },
          },
        },
      },
    ],
  },
});

function inNode({
  exclude,
  ...which
}: {
  name: string;
  include: string[];
  exclude: string[];
  pool: 'forks' | 'threads';
}) {
  return {
    plugins: [textsWithCode()],
    test: {
      ...which,
      exclude: [...LEFT_OUT, ...exclude, IN_BROWSER, SCENARIOS],
      setupFiles: [PATIENT_WAITS],
      testTimeout: 60_000,
      expect: PATIENT,
      hookTimeout: 60_000,
    },
  };
}
