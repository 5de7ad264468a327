// How the ad agent's screen asks the service. Each failure is the caller's to tell.
import type { AdNetwork, CorvaneEvent, CorvaneState } from '#shared/service/growth/corvane.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask, fetchRoute } from '../../core/service/ask.ts';
import { readEventFrames } from '../../generation/device/event-frames.ts';

const silent = { silent: true } as const;

export const corvaneApi = {
  state: (signal?: AbortSignal): Promise<CorvaneState> =>
    ask('GET /corvane', {}, { silent: true, noRetry: true, signal }),
  chooseAccount: (network: AdNetwork, accountId: string) =>
    ask('POST /corvane/accounts/:network', { network }, { body: { accountId }, ...silent }),
  syncNow: () => ask('POST /corvane/sync', {}, silent),
  settings: (body: { monthlyCap: number }) => ask('PATCH /corvane/settings', {}, { body, ...silent }),

  /** Answers when nothing more comes: also when the line breaks off in the middle. An `ApiError` refuses the message. */
  async say(text: string, hear: (event: CorvaneEvent) => void, signal: AbortSignal): Promise<void> {
    const answer = await fetchRoute('POST /corvane/messages', {}, { body: { text }, signal });
    if (!answer.ok) {
      const data = await answer.json().catch(() => null);
      throw new ApiError(answer.status, `Refused (${answer.status})`, data);
    }
    if (answer.body)
      await readEventFrames(answer.body, (event) => hear(event as unknown as CorvaneEvent), '[corvane]');
  },
};

export type CorvaneApi = typeof corvaneApi;
