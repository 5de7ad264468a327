// A deploy for tests: a real server that offers web builds signed with a key of its own, and does whatever else a test
// tells it to.
import { createHash, generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { WebBuildManifest } from './manifest.ts';

export interface Release {
  manifest: string;
  sig: string;
  /** What the listed files hold, by their SHA-256. */
  objects: Map<string, string>;
}

/** In the form in which the program gets the release key. */
export function releaseKey(): { publicKey: string; privateKey: KeyObject } {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519');
  return { publicKey: publicKey.export({ type: 'spki', format: 'der' }).toString('base64'), privateKey };
}

export function signed(manifest: string, privateKey: KeyObject): string {
  return sign(null, Buffer.from(manifest), privateKey).toString('base64');
}

/** `files` and `statics` give each path its content. */
export function releaseOf(
  sequence: number,
  { files = {}, statics = {} }: { files?: Record<string, string>; statics?: Record<string, string> },
  privateKey: KeyObject,
  changes: Partial<Record<keyof WebBuildManifest, unknown>> = {},
): Release {
  const objects = new Map<string, string>();
  const listed = (contents: Record<string, string>) =>
    Object.entries(contents).map(([path, content]) => {
      const sha256 = createHash('sha256').update(content).digest('hex');
      objects.set(sha256, content);
      return { path, sha256, size: Buffer.byteLength(content) };
    });
  const manifest = JSON.stringify({
    version: 1,
    channel: 'development',
    sequence,
    buildId: `build-${sequence}`,
    builtAt: '2026-01-31T10:00:00Z',
    requires: { shell: 1, capabilities: [] },
    files: listed({ 'index.html': `<title>${sequence}</title>`, ...files }),
    statics: listed(statics),
    ...changes,
  });
  return { manifest, sig: signed(manifest, privateKey), objects };
}

export interface StandInDeploy {
  origin: string;
  release: Release | null;
  /** The paths that were asked for. */
  readonly asked: string[];
  /** Answers a request in its own way, or leaves it with false. */
  answer?: (path: string, response: ServerResponse) => boolean;
  close(): Promise<void>;
}

export async function standInDeploy(): Promise<StandInDeploy> {
  const server = createServer(({ url = '' }, response) => {
    deploy.asked.push(url);
    if (deploy.answer?.(url, response)) return;
    const { manifest, sig, objects } = deploy.release ?? {};
    const content =
      { '/app-build.json': manifest, '/app-build.json.sig': sig }[url] ?? objects?.get(url.slice(11));
    response.writeHead(content === undefined ? 404 : 200).end(content);
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const deploy: StandInDeploy = {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    release: null,
    asked: [],
    async close() {
      server.closeAllConnections();
      await new Promise((closed) => server.close(closed));
    },
  };
  return deploy;
}
