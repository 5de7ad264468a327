// Prints a line for each measure: what it measures, ours, the reference measured in the same run, the ratio, and whether
// the aim is met. A measure that fails says why, and the others go on.
// Measures stand beside the code they watch, in `*.bench.ts` files that export `measures`. Those of the app and the
// page runtime run in a real browser, all others in Node. Words given choose the files whose path holds one of them, and
// `--name=suggested` of these only the measures that are called so.
import { readdirSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import type { Aim, Figures, Measure } from '#shared/measure.ts';
import { ROOT } from './folders.ts';
import { FULL_BROWSER } from './test-browser.ts';
import { textsWithCode } from './texts-with-code.ts';

/** Longer than most measures take on a busy machine. */
const PATIENCE_MS = 600_000;

/**
 * Compared with the beginning of a path, so paths are relative to the root and have forward
 * slashes on every system.
 */
const IN_BROWSER = ['apps/desktop/app/', 'apps/desktop/page-runtime/'];

const NAME = '--name=';
const words = process.argv.slice(2).filter((word) => !word.startsWith(NAME));
/**
 * Empty when no name is given, and every name contains the empty text, so then all measures run.
 */
const wantedName = process.argv.find((word) => word.startsWith(NAME))?.slice(NAME.length) ?? '';
const files = ['shared', 'apps', 'scripts']
  .flatMap((folder) => readdirSync(join(ROOT, folder), { recursive: true, withFileTypes: true }))
  .filter((entry) => entry.name.endsWith('.bench.ts') && !entry.parentPath.includes('node_modules'))
  .map((entry) => relative(ROOT, join(entry.parentPath, entry.name)).split(sep).join('/'))
  .filter((file) => words.length === 0 || words.some((word) => file.includes(word)))
  .sort();

/**
 * Counts measures that threw or ran out of time. A missed aim is printed but leaves the exit code
 * at 0.
 */
let failed = 0;
console.log(row('what is measured', 'ours', 'reference', 'ratio', 'aim'));
// One after the other, so that no measure takes computing time from another.
for (const file of files.filter((name) => !inBrowser(name))) {
  const { measures } = (await import(pathToFileURL(join(ROOT, file)).href)) as { measures: Measure[] };
  for (const measure of measures) await print(measure.name, () => measure.run(), measure.patienceMs);
}
await runInBrowser(files.filter(inBrowser));
// Exits outright, because a measure that was given up may still be running and would keep Node
// alive.
process.exit(failed > 0 ? 1 : 0);

async function runInBrowser(paths: string[]): Promise<void> {
  if (paths.length === 0) return;
  // Set before the server starts, so that libraries which look at it are served as in production.
  process.env.NODE_ENV = 'production';
  const server = await createServer({
    configFile: false,
    appType: 'custom',
    root: ROOT,
    plugins: [textsWithCode()],
    // React as people get it.
    oxc: { jsx: { runtime: 'automatic', development: false } },
    logLevel: 'error',
    server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
    optimizeDeps: {
      noDiscovery: true,
      include: [
        ...['yjs', 'dompurify', 'idiomorph', 'react', 'react/jsx-runtime', 'react-dom', 'react-dom/client'],
        ...['zod', 'lucide-react', 'markdown-it', 'temml'],
      ],
    },
  });
  // An empty page from the same server: the modules can be imported there, and nothing of the app
  // runs beside them.
  server.middlewares.use('/__bench', (_request, response) => {
    response.setHeader('Content-Type', 'text/html');
    response.end('<!doctype html><title>bench</title><body></body>');
  });
  await server.listen();
  const browser = await chromium.launch(FULL_BROWSER);
  try {
    for (const path of paths) {
      // Functions can't leave the page, so only the names come back. Each measure is then found
      // again by its place in the list, in a page that no earlier one has used.
      const names = await inFreshPage(path, (module) => module.measures.map((measure) => measure.name));
      for (const [place, name] of names.entries()) {
        await print(name, () => inFreshPage(path, (module, at) => module.measures[at!]!.run(), place));
      }
    }
  } finally {
    await browser.close();
    await server.close();
  }

  // The function given is sent as its source text and runs in the page. It can use its two
  // arguments, but no variable from around it here, which is why the place is handed over
  // separately.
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

/**
 * The name is checked before the measure is called, so one that isn't wanted costs nothing.
 * Whatever it throws becomes a line of the table, and the next one goes on.
 */
async function print(name: string, measure: () => Promise<Figures>, patienceMs = PATIENCE_MS): Promise<void> {
  if (!name.includes(wantedName)) return;
  try {
    const { ours, reference, aim, note } = await inTime(measure(), patienceMs);
    // The sum isn't finite if either figure is NaN or infinite. A reference of 0 passes, and the
    // ratio is then a dash.
    if (!Number.isFinite(ours + reference)) throw new Error('it came to no figure');
    const ratio = reference > 0 ? (ours / reference).toPrecision(3) : '–';
    const verdict = `${isMet(aim, ours, reference) ? 'met   ' : 'MISSED'}  ${inWords(aim)}${note ? `; ${note}` : ''}`;
    console.log(row(name, figure(ours), figure(reference), ratio, verdict));
  } catch (error) {
    failed++;
    console.log(row(name, '–', '–', '–', `FAILED  ${String(error).split('\n')[0]}`));
  }
}

/**
 * Gives up waiting but can't stop the work itself. The timer is cleared either way, or it would go
 * on running after a quick answer.
 */
async function inTime<T>(work: Promise<T>, patienceMs: number): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`no answer in ${patienceMs / 1000} s`)), patienceMs);
  });
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

/**
 * All limits that are given must hold, and a figure equal to its limit meets it. With a reference
 * of 40, times 0.5 allows 20 and more 5 allows 45, so 20 is met and 21 is missed.
 */
function isMet({ under, times, more }: Aim, ours: number, reference: number): boolean {
  const limits = [under, times && times * reference, more && reference + more];
  return limits.every((limit) => limit === undefined || ours <= limit);
}

/**
 * Times 0.25 reads "under 1/4 of it", 1 reads "no more" and 3 reads "within 3 times". With under
 * 50 as well, the first becomes "under 50 and under 1/4 of it".
 */
function inWords({ under, times, more }: Aim): string {
  const parts = [
    under && `under ${under}`,
    times && (times === 1 ? 'no more' : times < 1 ? `under 1/${1 / times} of it` : `within ${times} times`),
    more && `under ${more} more`,
  ];
  return parts.filter(Boolean).join(' and ');
}

/**
 * 1234.6 becomes 1,235 and 0.01234 becomes 0.0123.
 */
function figure(value: number): string {
  return value >= 1000 ? Math.round(value).toLocaleString('en') : value.toPrecision(3);
}

/**
 * The first three figures are set to the right in columns of ten. The fourth, the verdict, comes
 * last and has no width, as it may be long.
 */
function row(name: string, ...figures: string[]): string {
  return [name.padEnd(74), ...figures.slice(0, 3).map((text) => text.padStart(10)), `  ${figures[3]}`].join(
    ' ',
  );
}
