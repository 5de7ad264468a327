// The program that `crash.test.ts` kills. It works on a workspace without a pause; all it writes is whole files.
import { LocalStore } from './local-store.ts';

const root = process.argv[2]!;
const source = process.argv[3]!;
const store = new LocalStore(root, { moveToTrash: async () => {} });

/** Begins and ends with the same number; long enough to be caught half written. */
function wholeText(n: number): string {
  return `${n}:${'x'.repeat((n % 4) * 1_000_000)}:${n}`;
}

const pick = <T>(items: T[]): T => items[Math.floor(Math.random() * items.length)]!;
const page = () => pick(['', 'a/', 'a/b/', 'c/']) + pick(['page 1.html', 'page 2.html', 'page 3.html']);
const folder = () => pick(['', 'a', 'a/b', 'c']);
const text = () => wholeText(Math.floor(Math.random() * 1000));

const steps = [
  () => store.write(page(), text()),
  () => store.write(page(), text()),
  () => store.rename(page(), pick(['page 1.html', 'page 2.html', 'Page 3.html'])),
  () => store.move(page(), folder()),
  () => store.createFile(folder(), 'new.html', { content: text(), ensureUnique: true, uniqueStyle: 'paren' }),
  () => store.copy(page(), `${pick(['a', 'c'])}/copy ${Math.floor(Math.random() * 30)}.html`),
  () => store.importFrom([source], folder(), { maxFiles: 2 }),
];

async function work(): Promise<never> {
  for (;;) await pick(steps)().catch(() => {});
}

for (let at = 0; at < 3; at++) void work();
process.send?.('working');
