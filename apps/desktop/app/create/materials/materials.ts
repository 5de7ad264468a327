// The materials of a workspace: files and links that a request can be grounded on. What fails here says why in words that
// can be shown.
import type { GroundingMaterial, MaterialAnswer, MaterialStatus } from '#shared/service/materials.ts';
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
  for (const line of text.split(/[\r\n]+/)) {
    const pieces = line.split(BETWEEN_ADDRESSES).map(withoutMarks).filter(Boolean);
    // "nasa.gov" is one where it stands alone, or among others. In a sentence, "z.B" or "this.Then" isn't.
    const isList = pieces.every((piece) => SURE_ADDRESS.test(piece) || BARE_ADDRESS.test(piece));
    for (const piece of pieces) {
      if (piece.length > LONGEST_ADDRESS || !(isList || SURE_ADDRESS.test(piece))) continue;
      const address = /^https?:/i.test(piece) ? piece : `https://${piece}`;
      const key = URL.canParse(address) && new URL(address).href.toLowerCase();
      if (key && !found.has(key)) found.set(key, address);
    }
  }
  return [...found.values()];
}

const BETWEEN_ADDRESSES = /[\s<>"“”„«»、，；]+|[,;](?=\s|https?:|www\.|$)|\]\(/i;
const SURE_ADDRESS = /^(?:https?:\/\/|www\.)[^\s/]/i;
const FILE_ENDING = '(?:pdf|docx?|xlsx?|pptx?|odt|html?|txt|csv|png|jpe?g|gif|mp[34])';
const BARE_ADDRESS = new RegExp(
  `^(?:[\\p{L}\\p{N}-]+\\.)+(?!${FILE_ENDING}$)\\p{L}{2,}(?::\\d+)?(?:[/?#].*)?$`,
  'u',
);

/** Without the signs of the sentence or the list around it. */
function withoutMarks(piece: string): string {
  let text = piece.slice(0, LONGEST_ADDRESS + 10).replace(/^(?:[([{'*•–-]+|\d{1,3}[.)]$)/, '');
  while (/[.,;:!?'*\]}]$/.test(text) || (text.endsWith(')') && text.split(')').length > text.split('(').length))
    text = text.slice(0, -1);
  return text;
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
