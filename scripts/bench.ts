// Prints a line for each measure: what it measures, ours, the reference measured in the same run, and the ratio.
// Measures stand beside the code they watch, in `*.bench.ts` files that export `measures`. Those of the app and the
// page runtime run in a real browser, all others in Node. Words given choose the files whose path holds one of them.
import { readdirSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import react from '@vitejs/plugin-react';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findBrowser } from '../apps/desktop/platform/find-browser.ts';
import { ROOT } from './folders.ts';
import { textsWithCode } from './texts-with-code.ts';

interface Measure {
  name: string;
  run(): Promise<Figures>;
}

interface Figures {
  ours: number;
  reference: number;
  /** What we want to reach, in words. */
  aim: string;
}

const IN_BROWSER = ['apps/desktop/app/', 'apps/desktop/page-runtime/'];

const words = process.argv.slice(2);
const files = ['shared', 'apps', 'scripts']
  .flatMap((folder) => readdirSync(join(ROOT, folder), { recursive: true, withFileTypes: true }))
  .filter((entry) => entry.name.endsWith('.bench.ts') && !entry.parentPath.includes('node_modules'))
  .map((entry) => relative(ROOT, join(entry.parentPath, entry.name)).split(sep).join('/'))
  .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
  .sort();

console.log(row('what is measured', 'ours', 'reference', 'ratio', 'aim'));
for (const file of files.filter((name) => !inBrowser(name))) {
  const { measures } = (await import(pathToFileURL(join(ROOT, file)).href)) as { measures: Measure[] };
  for (const measure of measures) print(measure.name, await measure.run());
}
await runInBrowser(files.filter(inBrowser));
process.exit(0);

async function runInBrowser(paths: string[]): Promise<void> {
  if (paths.length === 0) return;
  const server = await createServer({
    configFile: false,
    appType: 'custom',
    root: ROOT,
    plugins: [textsWithCode(), react()],
    logLevel: 'error',
    server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
    optimizeDeps: {
      noDiscovery: true,
      include: ['yjs', 'dompurify', 'idiomorph', 'react', 'react-dom', 'zod'],
    },
  });
  server.middlewares.use('/__bench', (_request, response) => {
    response.setHeader('Content-Type', 'text/html');
    response.end('<!doctype html><title>bench</title><body></body>');
  });
  await server.listen();
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    for (const path of paths) {
      const names = await inFreshPage(path, (module) => module.measures.map((measure) => measure.name));
      for (const [place, name] of names.entries()) {
        print(name, await inFreshPage(path, (module, at) => module.measures[at!]!.run(), place));
      }
    }
  } finally {
    await browser.close();
    await server.close();
  }

  async function inFreshPage<T>(
    path: string,
    ask: (module: { measures: Measure[] }, place?: number) => T | Promise<T>,
    place?: number,
  ): Promise<T> {
    const page = await browser.newPage();
    await page.goto(`${server.resolvedUrls!.local[0]}__bench`);
    const answer = await page.evaluate(
      `import(${JSON.stringify(`/${path}`)}).then((m) => (${ask})(m, ${place}))`,
    );
    await page.close();
    return answer as T;
  }
}

function inBrowser(file: string): boolean {
  return IN_BROWSER.some((folder) => file.startsWith(folder));
}

function print(name: string, { ours, reference, aim }: Figures): void {
  const ratio = reference > 0 ? (ours / reference).toPrecision(3) : '–';
  console.log(row(name, figure(ours), figure(reference), ratio, aim));
}

function figure(value: number): string {
  return value >= 1000 ? Math.round(value).toLocaleString('en') : value.toPrecision(3);
}

function row(name: string, ...figures: string[]): string {
  return [name.padEnd(74), ...figures.slice(0, 3).map((text) => text.padStart(10)), `  ${figures[3]}`].join(
    ' ',
  );
}
