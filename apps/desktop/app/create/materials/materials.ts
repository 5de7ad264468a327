// The materials of a workspace: files and links that a request can be grounded on. What fails here says why in words that
// can be shown.
import type { GroundingMaterial, MaterialAnswer, MaterialStatus } from '#shared/service/materials.ts';
import { fullAddress } from '../../core/address/full-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { fetchRoute, type RouteResponse } from '../../core/service/ask.ts';
import { translateStandalone } from '../../core/words/translate.ts';

const LONGEST_ADDRESS = 2048;
const log = createLogger('materials');

export async function listMaterials(wsSlug: string): Promise<GroundingMaterial[]> {
  const answer = await answerTo('list', fetchMaterials('GET /materials', {}, { query: { wsSlug } }));
  return Array.isArray(answer) ? answer : [];
}

export async function getMaterialStatus(material: string): Promise<{ status: MaterialStatus }> {
  const answer = await answerTo(
    'status',
    fetchMaterials('GET /materials/:material/status', { material }),
    material,
  );
  return answer!;
}

export async function deleteMaterial(material: string): Promise<void> {
  await answerTo('delete', fetchMaterials('DELETE /materials/:material', { material }), material);
  log.debug('[delete] ok', material.slice(0, 8));
}

/** The service reads the page. */
export async function importMaterialFromUrl(
  url: string,
  wsSlug: string,
  folderPath?: string,
): Promise<MaterialAnswer> {
  const response = await fetchMaterials(
    'POST /materials/import-url',
    {},
    { body: { wsSlug, url, folderPath } },
  );
  if (!response.ok) {
    log.warn('[import-url] failed', { status: response.status, length: url.length });
    if (response.status === 401) throw new Error(translateStandalone('materials.signInAgain'));
    throw await refusalOf(response);
  }
  const answer = await response.json();
  log.debug('[import-url] accepted', answer.materialId?.slice(0, 8), answer.status);
  return answer;
}

/** The web addresses in a text, each once and as it was typed first. */
export function parseUrlList(text: string): string[] {
  const found = new Map<string, string>();
  for (const piece of text.split(/\s+/)) {
    const address = piece.length > LONGEST_ADDRESS ? null : fullAddress(piece.replace(/[,;.]+$/, ''));
    const key = address && new URL(address).href.toLowerCase();
    if (key && !found.has(key)) found.set(key, address);
  }
  return [...found.values()];
}

/** What a failed answer says of itself. */
export async function refusalOf(response: Response): Promise<Error> {
  const answer = (await response.json().catch(() => null)) as Record<'message' | 'error', unknown> | null;
  const said = [answer?.message, answer?.error].find((text) => text && typeof text === 'string');
  return new Error((said as string | undefined) ?? `HTTP ${response.status}`);
}

async function answerTo<Answer>(
  what: string,
  asked: Promise<RouteResponse<Answer>>,
  id = '',
): Promise<Answer | null> {
  const response = await asked;
  if (response.ok) return response.json().catch(() => null);
  log.warn(`[${what}] failed`, response.status, id.slice(0, 8));
  throw new Error(`HTTP ${response.status}`);
}

/** A token that has run out doesn't count where the cookie still does. */
const fetchMaterials: typeof fetchRoute = async (route, parameters, ...given) => {
  const { Authorization } = credentialHeaders();
  const response = await fetchRoute(route, parameters, ...given);
  if (response.status !== 401 || !Authorization) return response;
  log.warn('[materials] 401 with Bearer — retrying cookie-only');
  const [first] = given;
  return fetchRoute(route, parameters, ...([{ ...first, headers: {} }] as typeof given));
};
