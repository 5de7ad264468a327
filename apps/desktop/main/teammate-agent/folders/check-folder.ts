import { realpath, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { whyNotShared } from './may-share.ts';

/** Fails with a `FolderRefusal` for what is no folder, or one in which nobody else should look. */
export async function checkFolder(core: AgentCore, path: string): Promise<void> {
  const facts = await stat(path).catch(() => null);
  if (!facts?.isDirectory()) throw new AgentError('NOT_A_FOLDER', 422);
  const own = join(await core.folder('index'), '..');
  const home = await realpath(core.desk.home).catch(() => core.desk.home);
  for (const one of [path, await realpath(path)]) {
    const why = whyNotShared(one, { home, own }) ?? whyNotShared(one, { home: core.desk.home, own });
    if (why) throw new AgentError(why, 422);
  }
}
