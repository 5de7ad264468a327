// The hosted service for tests: the local API over a workspace folder, asked without a network. The folder is the
// cloud, and a test may change it as another person would.
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { CloudFolder } from '#shared/files/sync/cloud-folder.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { LocalApiAnswer } from '../local-api/answers.ts';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { digestOf } from './file-content.ts';

export interface StandInService extends Omit<CloudFolder, 'path' | 'token'> {
  /** Each request as "METHOD route", without the path of the file. */
  readonly requests: string[];
  /** How long the sync has waited between tries. */
  waited: number;
  /** Whether listings carry tags of what each file holds. */
  hasTags: boolean;
  /** Sees each request first and may answer it instead. */
  answer?: (request: string, body: Record<string, unknown>) => Promise<Response | undefined>;
}

/** The workspace is called "team". What is removed from it goes to the folder `trash`. */
export function standInService(root: string, trash: string): StandInService {
  const store = new LocalStore(root, {
    rules: { slug: 'team', shownDotNames: [] },
    moveToTrash: (path) => rename(path, join(trash, `${Math.random()}-${basename(path)}`)),
  });
  const nobody = { user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] };
  const api = new LocalApi({ store, identity: () => nobody, preloadPath: '', staticRoot: '' });

  function tagged(nodes: TreeNode[]): object[] {
    return nodes.map((node) =>
      node.children
        ? { ...node, children: tagged(node.children) }
        : { ...node, etag: tagOf(join(root, store.relOf(node.path))) },
    );
  }

  const service: StandInService = {
    origin: 'http://service.example',
    requests: [],
    waited: 0,
    hasTags: false,
    wait: async (ms) => void (service.waited += ms),
    digestOf,
    async fetch(address, init = {}) {
      const url = new URL(String(address));
      const method = init.method ?? 'GET';
      const request = `${method} ${decodeURIComponent(url.pathname).split('/').slice(3).join('/')}`;
      service.requests.push(request);
      const text = typeof init.body === 'string' ? init.body : '';
      const given = await service.answer?.(request, text ? JSON.parse(text) : {});
      if (given) return given;
      const answer = await api.handle({
        method,
        url,
        headers: new Headers(init.headers),
        body: Buffer.from(text),
      });
      if (service.hasTags && request.startsWith('GET dirs/') && answer.status === 200)
        return Response.json({ tree: tagged(await treeIn(answer)) });
      return new Response(answer.body, answer);
    },
  };
  return service;
}

async function treeIn({ body }: LocalApiAnswer): Promise<TreeNode[]> {
  return ((await new Response(body).json()) as { tree: TreeNode[] }).tree;
}

function tagOf(path: string): string {
  return createHash('sha1').update(readFileSync(path)).digest('hex');
}
