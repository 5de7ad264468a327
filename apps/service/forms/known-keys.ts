// Which workspace a form's key belongs to. Nobody needs an account to send one, and there are thousands of workspaces: what each of
// them has is read once, and again when it has changed.
import { readRegistry, registryWrites } from '../../desktop/main/data/dataset-registry.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { datasetsOf } from './form-datasets.ts';

export interface CollectingForm {
  workspace: Workspace;
  /** The page that holds the form. */
  page: string;
}

export async function formWithKey(
  workspaces: readonly Workspace[],
  key: string,
): Promise<CollectingForm | null> {
  for (const workspace of workspaces) {
    if (!(await keysOf(workspace)).has(key)) continue;
    const page = await datasetsOf(workspace).pageOf(key);
    if (page !== null) return { workspace, page };
  }
  return null;
}

interface Keys {
  /** How often they had been written by then. */
  writes: number;
  all: Promise<ReadonlySet<string>>;
}

const known = new WeakMap<Workspace, Keys>();

function keysOf(workspace: Workspace): Promise<ReadonlySet<string>> {
  const { store } = workspace;
  const writes = registryWrites(store);
  const before = known.get(workspace);
  if (before?.writes === writes) return before.all;
  const all = readRegistry(store).then(({ keys }) => new Set(keys.keys()));
  all.catch(() => known.delete(workspace));
  known.set(workspace, { writes, all });
  return all;
}
