// The materials of the sample workspaces. How they end lies in their name: one with "blocked" in it is held back, and one with
// "broken" can't be read. No link is ever followed.
import { randomUUID } from 'node:crypto';
import type {
  GroundingMaterial,
  MaterialAnswer,
  MaterialRoutes,
  MaterialStatus,
} from '#shared/service/materials.ts';
import { ownWorkspaceOf } from '../accounts/own-workspace.ts';
import type { Person } from '../accounts/people.ts';
import { type Call, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { refusal } from '../serving/refusal.ts';

interface Kept {
  /** The workspace's. Its address may change, and be somebody else's then. */
  workspaceId: string;
  originalFileName: string;
  mimeType: string;
  sizeBytes: number;
  addedAt: number;
  /** What it says, as far as a text file can be read here. */
  words?: string;
}

interface Upload {
  by: string;
  /** How long each piece is that has come, and as much of its beginning as may be needed. */
  pieces: Map<number, { size: number; start: Buffer }>;
}

const CHECKED_MS = 500;
const READ_MS = 1000;
const MOST_WORDS = 12_000;
/** Nobody gives more along with one request. */
const MOST_READ = 100;
/** In bytes. */
const LONGEST_LETTER = 4;
const MOST_NAME = 255;
const MOST_ADDRESS = 8000;

const materialsOf = oneForEach((_world: World) => new Map<string, Kept>());

/** Those that a request names and its person may use, as the sample AI reads them. */
export function materialsFor(world: World, { id }: Person, ids: unknown): { name: string; words: string }[] {
  // A request may name the same one a million times.
  const given = new Set(Array.isArray(ids) ? ids.map(String) : []);
  const named = [...given].flatMap((one) => materialsOf(world).get(one) ?? []).slice(0, MOST_READ);
  return named
    .filter(({ workspaceId }) => world.workspaces.find((one) => one.id === workspaceId)?.roles[id])
    .filter(({ originalFileName }) => !/blocked|broken/i.test(originalFileName))
    .map(({ originalFileName, words = '' }) => ({ name: originalFileName, words }));
}

/** What a guest has given along with their requests lies in the account's own workspace, once they have logged in to one. */
export function passMaterials(world: World, guest: Person, person: Person): void {
  const [from, to] = [guest, person].map((one) => ownWorkspaceOf(world.workspaces, one)?.id);
  if (!from || !to) return;
  for (const kept of materialsOf(world).values()) if (kept.workspaceId === from) kept.workspaceId = to;
}

/** Those of a workspace that is no more. */
export function dropMaterials(world: World, workspaceId: string): void {
  for (const [id, kept] of materialsOf(world))
    if (kept.workspaceId === workspaceId) materialsOf(world).delete(id);
}

export function materialRoutes(world: World): RoutesFor<MaterialRoutes> {
  const { workspaces } = world;
  const materials = materialsOf(world);
  const uploads = new Map<string, Upload>();
  const idAt = (slug: unknown) => workspaces.find((one) => one.slug === slug)?.id ?? '';
  const roleIn = (workspace: string, { id }: Person) =>
    workspaces.find((one) => one.id === workspace)?.roles[id];
  const mayWrite = (workspace: string, person: Person) => (roleIn(workspace, person) ?? 'VIEWER') !== 'VIEWER';

  const keep = (about: Omit<Kept, 'addedAt'>): MaterialAnswer => {
    const materialId = randomUUID();
    materials.set(materialId, { ...about, addedAt: Date.now() });
    return { materialId, status: 'PENDING' };
  };
  /** To others it isn't there. */
  const found = (call: Call, person: Person) => {
    const kept = materials.get(call.param('material'));
    return kept && roleIn(kept.workspaceId, person) ? kept : null;
  };

  return {
    'GET /materials': signedIn(({ query, person }) => {
      const here = idAt(query.get('wsSlug'));
      if (!roleIn(here, person)) return refusal(404, 'Not Found');
      const mayDelete = mayWrite(here, person);
      return [...materials]
        .filter(([, { workspaceId }]) => workspaceId === here)
        .map(([id, kept]) => listed(id, kept, mayDelete))
        .reverse();
    }),
    'GET /materials/:material/status': signedIn((call) => {
      const kept = found(call, call.person);
      return kept ? { status: statusOf(kept) } : refusal(404, 'Not Found');
    }),
    'DELETE /materials/:material': signedIn((call) => {
      const kept = found(call, call.person);
      if (!kept) return refusal(404, 'Not Found');
      if (!mayWrite(kept.workspaceId, call.person)) return refusal(403, 'You can only read here');
      materials.delete(call.param('material'));
      return { success: true };
    }),
    'POST /materials/import-url': signedIn(async ({ json, person }) => {
      const { wsSlug, url } = await json();
      const workspaceId = idAt(wsSlug);
      if (!mayWrite(workspaceId, person)) return refusal(403, 'You can only read here');
      if (typeof url !== 'string' || url.length > MOST_ADDRESS || !/^https?:/i.test(url) || !URL.canParse(url))
        return refusal(400, 'This is no address of a page');
      return keep({ workspaceId, originalFileName: url, mimeType: 'text/html', sizeBytes: 0 });
    }),
    'POST /materials/upload': signedIn(async ({ json, person }) => {
      const { wsSlug, uploadId, name, mimeType, chunkIndex, totalChunks, content } = await json();
      const workspaceId = idAt(wsSlug);
      if (!mayWrite(workspaceId, person)) return refusal(403, 'You can only read here');
      const key = String(uploadId);
      const upload = uploads.get(key) ?? { by: person.id, pieces: new Map() };
      if (upload.by !== person.id || typeof content !== 'string' || !name)
        return refusal(400, 'This is no piece of a file');
      uploads.set(key, upload);
      const piece = Buffer.from(content, 'base64');
      const start = Buffer.from(piece.subarray(0, MOST_WORDS * LONGEST_LETTER));
      upload.pieces.set(Number(chunkIndex), { size: piece.length, start });
      if (upload.pieces.size < Number(totalChunks)) return {};
      uploads.delete(key);
      const pieces = [...upload.pieces].sort(([one], [other]) => one - other).map(([, piece]) => piece);
      const words = Buffer.concat(pieces.map((one) => one.start)).toString('utf8');
      return keep({
        workspaceId,
        originalFileName: String(name).slice(0, MOST_NAME),
        mimeType: String(mimeType).slice(0, MOST_NAME),
        sizeBytes: pieces.reduce((sum, { size }) => sum + size, 0),
        ...(/^text\//.test(String(mimeType)) && { words: words.slice(0, MOST_WORDS) }),
      });
    }),
  };
}

function listed(
  id: string,
  { workspaceId: _, words: __, addedAt, ...about }: Kept,
  mayDelete: boolean,
): GroundingMaterial {
  return {
    id,
    ...about,
    status: statusOf({ ...about, addedAt }),
    createdAt: new Date(addedAt).toISOString(),
    extractedTokens: Math.ceil(about.sizeBytes / 4),
    permissions: { delete: mayDelete, use: true },
  };
}

function statusOf({ originalFileName, addedAt }: Pick<Kept, 'originalFileName' | 'addedAt'>): MaterialStatus {
  const age = Date.now() - addedAt;
  if (age < CHECKED_MS) return 'SCANNING';
  if (/blocked/i.test(originalFileName)) return 'BLOCKED';
  if (age < READ_MS) return 'EXTRACTING';
  return /broken/i.test(originalFileName) ? 'FAILED' : 'READY';
}
