// The materials of a workspace: files and links that a request can be grounded on. What fails here says why in words that
// can be shown.
import type { GroundingMaterial, MaterialAnswer, MaterialStatus } from '#shared/service/materials.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

const LONGEST_ADDRESS = 2048;
const log = createLogger('materials');

export async function listMaterials(wsSlug: string): Promise<GroundingMaterial[]> {
  const answer = await ask('list', `?wsSlug=${encodeURIComponent(wsSlug)}`);
  return Array.isArray(answer) ? answer : [];
}

export async function getMaterialStatus(id: string): Promise<{ status: MaterialStatus }> {
  return (await ask('status', `/${encodeURIComponent(id)}/status`, { id })) as { status: MaterialStatus };
}

export async function deleteMaterial(id: string): Promise<void> {
  await ask('delete', `/${encodeURIComponent(id)}`, { id, method: 'DELETE' });
  log.debug('[delete] ok', id.slice(0, 8));
}

/** The service reads the page. */
export async function importMaterialFromUrl(
  url: string,
  wsSlug: string,
  folderPath?: string,
): Promise<MaterialAnswer> {
  const response = await authedFetch('/materials/import-url', 'POST', { wsSlug, url, folderPath });
  if (!response.ok) {
    log.warn('[import-url] failed', { status: response.status, length: url.length });
    if (response.status === 401)
      throw new Error('Your session expired — please refresh the page and sign in again.');
    throw await refusalOf(response);
  }
  const answer = (await response.json()) as MaterialAnswer;
  log.debug('[import-url] accepted', answer.materialId?.slice(0, 8), answer.status);
  return answer;
}

/** The web addresses in a text, each once and as it was typed first. */
export function parseUrlList(text: string): string[] {
  const found = new Map<string, string>();
  for (const piece of text.split(/\s+/)) {
    if (!piece || piece.length > LONGEST_ADDRESS || !URL.canParse(piece)) continue;
    const { protocol, href } = new URL(piece);
    const key = href.toLowerCase();
    if (/^https?:$/.test(protocol) && !found.has(key)) found.set(key, piece);
  }
  return [...found.values()];
}

/** What a failed answer says of itself. */
export async function refusalOf(response: Response): Promise<Error> {
  const answer = (await response.json().catch(() => null)) as Record<'message' | 'error', unknown> | null;
  const said = [answer?.message, answer?.error].find((text) => text && typeof text === 'string');
  return new Error((said as string | undefined) ?? `HTTP ${response.status}`);
}

async function ask(
  what: string,
  route: string,
  { id, method = 'GET' }: { id?: string; method?: string } = {},
): Promise<unknown> {
  const response = await authedFetch(`/materials${route}`, method);
  if (response.ok) return response.json().catch(() => null);
  log.warn(`[${what}] failed`, response.status, id?.slice(0, 8) ?? '');
  throw new Error(`HTTP ${response.status}`);
}

/** A token that has run out doesn't count where the cookie still does. */
async function authedFetch(route: string, method: string, body?: unknown): Promise<Response> {
  const send = (credential: Record<string, string>) =>
    fetch(apiBase() + route, {
      method,
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credential },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
  const credential = credentialHeaders();
  const response = await send(credential);
  if (response.status !== 401 || !credential.Authorization) return response;
  log.warn('[materials] 401 with Bearer — retrying cookie-only');
  return send({});
}
