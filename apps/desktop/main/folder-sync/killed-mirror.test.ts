// What a power cut or a crash leaves behind while folders are mirrored: whole files, the old ones or the new ones, and
// nothing else that a person would see.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { FOLDER_MARK } from '#shared/files/sync/folder-here.ts';
import { mirrorDown, mirrorUp } from './mirror.ts';
import { standInService } from './stand-in-service.ts';

/** Every file holds this many times one letter. */
const LENGTH = 300_000;

let root: string;
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'lx-killed-mirror-'));
  for (const folder of ['here', 'cloud/Site', 'trash', 'data'])
    await mkdir(join(root, folder), { recursive: true });
});
afterEach(() => rm(root, { recursive: true }));

/** Changes two files here and in the cloud in turn, and copies them over each time. */
async function mirrorToAndFro(): Promise<void> {
  const service = standInService(join(root, 'cloud'), join(root, 'trash'));
  const cloud = { ...service, path: 'team/Site', token: '' };
  const tie = { cloudPath: 'team/Site', localPath: join(root, 'here') };
  for (const place of ['here', 'cloud/Site']) {
    for (const name of ['a.html', 'b.png']) {
      const next = join(root, place, '.next');
      await writeFile(next, String.fromCharCode(97 + Math.random() * 26).repeat(LENGTH));
      await rename(next, join(root, place, name));
    }
    if (place === 'here') await mirrorUp(tie, cloud, join(root, 'data'));
    else await mirrorDown(tie, cloud, join(root, 'data'), (path) => rm(path));
  }
}

/** Answers how many files it has seen. */
async function checkWhole(): Promise<number> {
  let seen = 0;
  for (const place of ['here', 'cloud/Site']) {
    for (const name of await readdir(join(root, place))) {
      if (name.startsWith('.')) continue;
      // An upload that is cut off between landing and taking its name shows beside the older file.
      expect(name).toMatch(/^(?:a\.html|b(?: \(\d+\))?\.png)$/);
      const text = await readFile(join(root, place, name), 'latin1').catch(() => null);
      if (text === null) continue;
      expect(text.length === LENGTH && !text.replaceAll(text[0]!, ''), `${place}/${name} is whole`).toBe(true);
      seen++;
    }
  }
  return seen;
}

test('whenever the power fails, every file is whole', async () => {
  let isOver = false;
  const mirrors = (async () => {
    for (let time = 0; time < 5; time++) await mirrorToAndFro();
    isOver = true;
  })();
  // What is on the disk at any moment is what a cut at that moment would leave.
  let seen = 0;
  while (!isOver) seen += await checkWhole();
  await mirrors;
  expect(seen).toBeGreaterThan(50);
});

test('after a program was killed, the next run copies the rest', async () => {
  const modules = ['mirror', 'stand-in-service'].map((name) => join(import.meta.dirname, `${name}.ts`));
  for (let number = 0; number < 40; number++) await writeFile(join(root, `here/${number}.png`), `${number}`);
  await runAndKill(
    `const [{ mirrorUp }, { standInService }] = await Promise.all(${JSON.stringify(modules)}.map((m) => import(m)));
    const root = ${JSON.stringify(root)};
    const service = standInService(root + '/cloud', root + '/trash');
    const tie = { cloudPath: 'team/Site', localPath: root + '/here' };
    const run = mirrorUp(tie, { ...service, path: 'team/Site', token: '' }, root + '/data');
    begin();
    await run;
    setInterval(() => {}, 1000);`,
    60,
  );
  const copied = (await readdir(join(root, 'cloud/Site'))).length;
  expect(copied).toBeLessThan(40);
  const service = standInService(join(root, 'cloud'), join(root, 'trash'));
  const tie = { cloudPath: 'team/Site', localPath: join(root, 'here') };
  const result = await mirrorUp(tie, { ...service, path: 'team/Site', token: '' }, join(root, 'data'));
  expect(result).toMatchObject({ conflicts: [], errors: [] });
  expect((await readdir(join(root, 'cloud/Site'))).sort()).toEqual(
    (await readdir(join(root, 'here'))).filter((name) => name !== FOLDER_MARK).sort(),
  );
});

/** `code` is a module that calls `begin()` when it starts what is to be cut off, and never ends by itself. */
async function runAndKill(code: string, afterMs: number): Promise<void> {
  const begin = "const begin = () => process.stdout.write('begun');\n";
  const program = spawn(process.execPath, ['--input-type=module', '--eval', begin + code], {
    cwd: import.meta.dirname,
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let said = '';
  program.stderr.on('data', (text) => (said += text));
  const ended = once(program, 'exit');
  await Promise.race([once(program.stdout, 'data'), ended]);
  await wait(afterMs);
  if (program.exitCode !== null) throw new Error(`The program ended by itself: ${said.slice(0, 2000)}`);
  program.kill('SIGKILL');
  await ended;
}
