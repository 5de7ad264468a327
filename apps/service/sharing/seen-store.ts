// The files of a workspace as whoever asks may see them. Each request runs as its person: for them, what is closed isn't
// there, by whichever road they come. The service's own work sees everything.
import { AsyncLocalStorage } from 'node:async_hooks';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';

export type IsClosed = (store: LocalStore, rel: string) => boolean;

export class SeenStore extends LocalStore {
  override relOf(key: unknown): string {
    const rel = super.relOf(key);
    if (looking.getStore()?.(this, rel)) throw new LocalHttpError(404, 'Not Found');
    return rel;
  }

  override async list(...asked: Parameters<LocalStore['list']>): Promise<TreeNode[]> {
    const nodes = await super.list(...asked);
    const isClosed = looking.getStore();
    if (!isClosed) return nodes;
    const above = this.rules.slug.length + 1;
    const open = (some: readonly TreeNode[]): TreeNode[] =>
      some
        .filter(({ path = '' }) => !isClosed(this, path.slice(above)))
        .map((node) => (node.children ? { ...node, children: open(node.children) } : node));
    return open(nodes);
  }
}

/** Runs what somebody has asked for. */
export function asSeen<T>(isClosed: IsClosed, run: () => T): T {
  return looking.run(isClosed, run);
}

/** Runs the service's own work, which a request has only set off. */
export function seeingAll<T>(run: () => T): T {
  return looking.exit(run);
}

const looking = new AsyncLocalStorage<IsClosed>();
