// How an ask is put to the service, by whichever host.
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { ReceivedAsk, TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import type { Logger } from '../../core/log/logger.ts';
import { type AskBoxes, WITH } from './ask-lists.ts';
import { NotAnAskError } from './host-errors.ts';
import type { AskInput } from './teammate-host.ts';

/** Fails with a `NotAnAskError`, or as the service does. */
export async function sendAsk(
  ask: AskTeammate,
  input: AskInput,
  deviceId: string | undefined,
  log: Pick<Logger, 'warn'>,
): Promise<TeammateAsk> {
  const { workspaceId, scope, toUserId, toUserIds, clientRequestId } = input;
  const reason = scope === 'self' ? '' : cutWhole((input.reason ?? '').trim(), TEAMMATE_LIMITS.reasonMax);
  const answer: unknown = await ask(
    'POST /teammate/asks',
    {},
    {
      body: {
        workspaceId,
        scope,
        ...(scope === 'person' && toUserId && { toUserId }),
        ...(scope === 'people' && toUserIds?.length && { toUserIds }),
        text: cutWhole(input.text.trim(), TEAMMATE_LIMITS.textMax),
        ...(reason && { reason }),
        ...(deviceId && { deviceId }),
        ...(clientRequestId && { clientRequestId }),
      },
    },
  );
  const sent = Object(answer).ask ?? answer;
  // Whatever comes for it is believed to come from whom it went to.
  const one = toUserId ? [toUserId] : [];
  const wanted = scope === 'person' ? one : scope === 'people' ? (toUserIds ?? []) : [];
  const isTheirs = ({ ownerId }: TeammateTarget) => !wanted.length || wanted.includes(ownerId);
  const { targets } = Object(sent) as Partial<TeammateAsk>;
  if (isAsk(sent) && Array.isArray(targets) && targets.every(isTheirs)) return sent as TeammateAsk;
  log.warn('[teammate-ask] the answer was not an ask', { scope });
  throw new NotAnAskError();
}

/** Whose device has to have sealed what comes for a target. A gift comes from somebody who wasn't asked. */
export function senderOf({ from, targets }: TeammateAsk, targetId: string): string | undefined {
  return from?.userId ?? targets.find(({ id }) => id === targetId)?.ownerId;
}

/** Null when there is no such ask. */
export async function readAsk<Box extends keyof AskBoxes>(
  ask: AskTeammate,
  askId: string,
  box: Box,
  deviceId?: string,
): Promise<AskBoxes[Box] | null> {
  const query = { box, ...(box === 'sent' ? { with: WITH } : deviceId && { deviceId }) };
  try {
    const answer: unknown = await ask('GET /teammate/asks/:ask', { ask: askId }, { query });
    const found = Object(answer).ask ?? answer;
    return isAsk(found) ? (found as AskBoxes[Box]) : null;
  } catch (error) {
    if ((error as { status?: number }).status === 404) return null;
    throw error;
  }
}

function isAsk(value: unknown): value is TeammateAsk | ReceivedAsk {
  return typeof (Object(value) as { id?: unknown }).id === 'string';
}
