// A computer's own program has sent the person to the app, to go on with an ask. Where the service has a place of its own for
// the teammate, they are led there, signed in as they are; otherwise they stay.
import { isUuid } from '#shared/text/uuid.ts';
import { readQuery, replaceAddress } from '../../core/address/address-bar.ts';
import { TEAMMATE_WEB_GO } from '../../core/address/teammate-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import { showAddressedPlace } from '../place/landing.ts';

export interface AgentReturn {
  askId: string | null;
  /** By which the program knows its own request again. */
  state: string | null;
}

export const STATE_RE = /^[\w-]{16,128}$/;

/** Null when the address says nothing of it. */
export function agentReturn(search: string): AgentReturn | null {
  const query = readQuery(search);
  if (query.get('agent') !== '1') return null;
  const [askId, state] = [query.get('ask'), query.get('s')];
  return {
    askId: askId && isUuid(askId) ? askId.toLowerCase() : null,
    state: state && STATE_RE.test(state) ? state : null,
  };
}

export interface TeammateWebOptions extends Partial<AgentReturn> {
  /** The origin where the person is. */
  here?: string;
}

/** The address that leads to the teammate's own place; null where there is none, or the person is there already. */
export function teammateWebUrl(
  webOrigin: unknown,
  { here = location.origin, state, askId }: TeammateWebOptions = {},
): string | null {
  const origin = normaliseOrigin(webOrigin);
  if (!origin || origin === normaliseOrigin(here)) return null;
  const known = state && STATE_RE.test(state) ? `&s=${state}` : '';
  return `${origin}${TEAMMATE_WEB_GO}?next=${encodeURIComponent(answerPath(askId))}${known}`;
}

/** Where an ask is answered, with nothing of the app around it. */
export function answerPath(askId?: string | null): string {
  return askId ? `${TEAMMATE_WEB_GO}?ask=${encodeURIComponent(askId)}` : TEAMMATE_WEB_GO;
}

/** Never fails. `search` is the address's, as it was when the person came. */
export async function followAgentReturn(search: string, isHere: () => boolean): Promise<void> {
  const back = agentReturn(search);
  if (!back) return;
  try {
    await handOff(back, isHere);
  } catch (error) {
    const message = errText(error, 'no reason given').slice(0, 120);
    log.warn('[teammate-agent-return] hand-off failed', { message });
  }
}

async function handOff(back: AgentReturn, isHere: () => boolean): Promise<void> {
  const webOrigin = await ask('GET /teammate/config', {}, { silent: true }).then(
    (config) => config.webOrigin,
    (error) => void answeredStatus(error),
  );
  if (!isHere()) return;
  const body = teammateHandoffBody(webOrigin, back);
  if (!body) return stay(back);
  log.info('[teammate-agent-return] handing off', { ask: back.askId !== null, bound: back.state !== null });
  const { url, status } = await ask('POST /teammate/web-code', {}, { body, silent: true }).then(
    (answer) => ({ ...answer, status: 200 }),
    (error) => ({ url: null, status: answeredStatus(error) }),
  );
  if (!isHere()) return;
  const address = acceptHandoffUrl(url, webOrigin);
  if (address) location.replace(address);
  else log.warn('[teammate-agent-return] hand-off refused', { status });
}

/** Fails with the error when the service hasn't answered at all. */
function answeredStatus(error: unknown): number {
  const status = statusOf(error);
  if (!status || status === 408) throw error;
  return status;
}

/** Null where there is nothing to hand the person over to. */
export function teammateHandoffBody(
  webOrigin: unknown,
  { askId, state }: AgentReturn,
  here = location.origin,
): { askId?: string; state?: string } | null {
  return teammateWebUrl(webOrigin, { here }) ? { ...(askId && { askId }), ...(state && { state }) } : null;
}

/** Only an address of the place that the service has named. */
export function acceptHandoffUrl(url: unknown, webOrigin: unknown): string | null {
  const address = typeof url === 'string' ? URL.parse(url) : null;
  return address && address.origin === normaliseOrigin(webOrigin) ? address.href : null;
}

/** Null for what is no address of a web server. */
export function normaliseOrigin(value: unknown): string | null {
  const url = typeof value === 'string' ? URL.parse(value.trim()) : null;
  return url && /^https?:$/.test(url.protocol) && !url.username ? url.origin : null;
}

function stay({ askId }: AgentReturn): void {
  const query = readQuery(location.search);
  for (const name of ['agent', 's', 'ask']) query.delete(name);
  if (askId) query.set('ask', askId);
  const rest = query.toString();
  replaceAddress(location.pathname + (rest && `?${rest}`));
  log.info('[teammate-agent-return] no agent origin — staying in the app');
  void showAddressedPlace();
}

const log = createLogger('teammate');
