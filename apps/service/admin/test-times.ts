// For measures: how long the service takes to answer an admin.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Figures } from '#shared/measure.ts';
import { startService } from '../service.ts';

/** In milliseconds, in the order of what was asked. */
export interface AnswerTimes {
  /** When the past has to be worked out. */
  first: number[];
  later: number[];
}

/** `asked` are paths below "/sys-admin". */
export async function answerTimes(asked: readonly string[]): Promise<AnswerTimes> {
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
    for (const path of asked) first.push(await time(path));
    for (const path of asked) {
      const times = [await time(path), await time(path), await time(path)];
      later.push(times.sort((a, b) => a - b)[1]!);
    }
    return { first, later };
  } finally {
    await service.close();
    await rm(folder, { recursive: true, force: true });
  }
}

/** The worst of them counts, and is named. */
export function slowestOf(asked: readonly string[], times: readonly number[], under: number): Figures {
  const worst = times.indexOf(Math.max(...times));
  return { ours: times[worst]!, reference: 1, aim: { under }, note: asked[worst]! };
}
