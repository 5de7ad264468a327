/*
 * Hands files to the `hand-off` verb with `via: 'mail'` and checks which paths reach the mail
 * program, under which names and with which contents. The files are real ones in a temporary
 * folder, while the core is a stub: its `read` takes a path as the ref, and its `mail` only
 * collects the paths. Each test reads that list once the verb has answered, then removes its
 * folder.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { shareVerbs } from './share-ways.ts';

test('a page is mailed with the pictures that it shows, and any other file, or a page that somebody has sent, as it is', async () => {
  const root = mkdtempSync(join(tmpdir(), 'lx-mailed-'));
  const [pages, kept] = [join(root, 'Pages'), join(root, 'agent')];
  for (const folder of [join(pages, 'Trip'), kept]) mkdirSync(folder, { recursive: true });
  // The page is an `index.html`, so its copy is expected under the name of its folder, as
  // `Trip.html`.
  const [page, plan] = [join(pages, 'Trip/index.html'), join(root, 'Plan.txt')];
  const theirs = join(pages, 'Trip/Invitation.html');
  writeFileSync(join(pages, 'Trip/sea.png'), 'sea');
  writeFileSync(page, '<img src="sea.png">');
  writeFileSync(plan, 'Plan');
  writeFileSync(theirs, '<img src="./sea.png" hidden>');
  const mailed: string[] = [];
  // `takingAlong` answers false for `theirs` alone, which is why that page is expected at its own
  // path though it shows the same picture.
  const core = {
    desk: {
      workspace: { folder: pages, open() {}, takingAlong: () => async (from: string) => from !== theirs },
      share: { canMail: async () => true, mail: async (paths: string[]) => void mailed.push(...paths) },
    },
    ownFiles: { read: async (path: string) => ({ path }) },
    folder: async () => kept,
  } as unknown as AgentCore;
  const refs = [page, plan, theirs];
  expect(await shareVerbs(core)['hand-off']!({ via: 'mail', refs })).toEqual({ ok: true });
  const [copy, ...others] = mailed;
  expect([basename(copy!), ...others]).toEqual(['Trip.html', plan, theirs]);
  expect(readFileSync(copy!, 'utf8')).toBe(`<img src="data:image/png;base64,${btoa('sea')}">`);
  rmSync(root, { recursive: true });
});

test('a page with long films is mailed at once, without them', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-films-'));
  const films = ['Morning.mp4', 'Noon.mp4', 'Night.mp4'];
  for (const film of films) {
    writeFileSync(join(folder, film), '');
    // Extends the empty file to 600 MiB without writing its contents, so three films take little
    // time to set up. The clock starts only after that.
    truncateSync(join(folder, film), 600 * 2 ** 20);
  }
  const page = join(folder, 'Films.html');
  writeFileSync(page, films.map((film) => `<video src="${film}"></video>`).join(''));
  const { core, mailed } = mailing(folder);
  const begun = performance.now();
  await shareVerbs(core)['hand-off']!({ via: 'mail', refs: [page] });
  expect(performance.now() - begun).toBeLessThan(2000);
  expect(mailed.map((path) => basename(path))).toEqual(['Films.html']);
  rmSync(folder, { recursive: true });
});

test('whoever mails a page with more pictures than a page can hold reads which ones stay out', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-photos-'));
  const photos = ['Morning.jpg', 'Noon.jpg', 'Night.jpg'];
  // Each photo is filled with its own name, so no two have the same bytes. In base64 one takes
  // 4,666,668 characters; the first fits into the page and the other two are named in `without`,
  // in the order of the page.
  for (const photo of photos) writeFileSync(join(folder, photo), Buffer.alloc(3_500_000, photo));
  const page = join(folder, 'Photos.html');
  writeFileSync(page, photos.map((photo) => `<img src="${photo}">`).join(''));
  const { core, mailed } = mailing(folder);
  const answer = await shareVerbs(core)['hand-off']!({ via: 'mail', refs: [page] });
  expect(answer).toEqual({ ok: true, without: [{ name: 'Photos.html', files: ['Noon.jpg', 'Night.jpg'] }] });
  expect(readFileSync(mailed[0]!, 'utf8').match(/src="data:image\/jpeg;base64,/g)).toHaveLength(1);
  rmSync(folder, { recursive: true });
});

// A straight quote becomes a curly one, while commas and backslashes drop out. The third name
// holds real backslashes, so `\x27` is left as the plain letters `x27`.
test.each([
  ["Lease',bcc='spy@evil.example.pdf", 'Lease’bcc=’spy@evil.example.pdf'],
  ['Lease, signed.pdf', 'Lease signed.pdf'],
  ['Lease\\x27\\x2cbcc.pdf', 'Leasex27x2cbcc.pdf'],
  ['Lease.pdf', 'Lease.pdf'],
])('%s is mailed whole, as %s', async (name, called) => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-signs-'));
  // The content is the original name, so the check below shows that the renamed file still has its
  // bytes.
  writeFileSync(join(folder, name), name);
  const { core, mailed } = mailing(folder);
  await shareVerbs(core)['hand-off']!({ via: 'mail', refs: [join(folder, name)] });
  expect([basename(mailed[0]!), readFileSync(mailed[0]!, 'utf8')]).toEqual([called, name]);
  // This looks at the whole path, folders included, and not just at the name.
  expect(mailed[0]).not.toMatch(/[',\\]/);
  rmSync(folder, { recursive: true });
});

/** A workspace that is mailed from. */
function mailing(folder: string) {
  // The array that is returned is the one that `mail` fills, so it is empty until a hand-off has
  // run.
  const mailed: string[] = [];
  const core = {
    desk: {
      workspace: { folder, open() {}, takingAlong: () => async () => true },
      share: { canMail: async () => true, mail: async (paths: string[]) => void mailed.push(...paths) },
    },
    ownFiles: { read: async (path: string) => ({ path }) },
    folder: async () => folder,
  } as unknown as AgentCore;
  return { core, mailed };
}
