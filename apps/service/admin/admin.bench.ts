// How long the staff wait for their sections: for what is asked first, when the past has to be worked out, and afterwards.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Figures, Measure } from '#shared/measure.ts';
import { startService } from '../service.ts';

const ASKED = [
  'command-center/overview',
  'command-center/issue-groups?window=7d&limit=8',
  'command-center/people/ben',
  'tickets',
  'moderation',
  'gen-queue',
  'analytics/gen-runs?days=7',
  'ai-calls?days=7',
  'logs',
  'page-verify/jobs',
  'page-verify/summary?days=7',
  'prompt-augmentation?days=7',
  'utilization',
];

export const measures: Measure[] = [
  { name: 'The slowest first answer to staff (ms)', run: () => slowest('first', 1000) },
  { name: 'The slowest later answer to staff (ms)', run: () => slowest('later', 50) },
];

async function slowest(which: 'first' | 'later', under: number): Promise<Figures> {
  measured ??= measure();
  const found = (await measured)[which];
  const worst = found.indexOf(Math.max(...found));
  return { ours: found[worst]!, reference: 1, aim: { under }, note: ASKED[worst]! };
}

let measured: Promise<Record<'first' | 'later', number[]>> | undefined;

async function measure(): Promise<Record<'first' | 'later', number[]>> {
  const folder = await mkdtemp(join(tmpdir(), 'lumivex-bench-'));
  const service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  try {
    const signedIn = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
    const cookie = signedIn.headers.getSetCookie()[0]!.split(';')[0]!;
    const time = async (path: string): Promise<number> => {
      const began = performance.now();
      const answer = await fetch(`${service.origin}/api/v1/sys-admin/${path}`, { headers: { cookie } });
      await answer.arrayBuffer();
      if (!answer.ok) throw new Error(`${path}: ${answer.status}`);
      return performance.now() - began;
    };
    const first: number[] = [];
    const later: number[] = [];
    for (const path of ASKED) first.push(await time(path));
    for (const path of ASKED) {
      const times = [await time(path), await time(path), await time(path)];
      later.push(times.sort((a, b) => a - b)[1]!);
    }
    return { first, later };
  } finally {
    await service.close();
    await rm(folder, { recursive: true, force: true });
  }
}
