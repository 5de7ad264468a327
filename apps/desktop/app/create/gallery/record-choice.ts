// Tells the service which design a build gets.
import type { KitPick, KitPickAnswer } from '#shared/service/designs.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { pause } from '../../core/pause.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { classifyNetworkError } from '../../core/service/network-error.ts';
import { untilOnline } from '../../core/service/send-stop.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { KitChoice } from './gallery-state.ts';

/** So often a choice is sent while the service has no job for the folder yet. */
export const KIT_CHOICE_EARLY_TRIES = 8;
const AGAIN_AFTER_MS = 1000;
const MOST_WAIT_MS = 30_000;
/** For about half an hour. */
const MOST_TRIES = 90;

const log = createLogger('template-kit');

/** `resumeParked` takes up a build that has stopped waiting while the person chose. */
export async function recordKitChoice(
  pick: KitPick,
  resumeParked: (folderPath: string, choice: KitChoice | null) => void,
): Promise<void> {
  try {
    let answer = await send(pick);
    for (let tries = 1; isEarly(answer) && tries < KIT_CHOICE_EARLY_TRIES; tries++) {
      await pause(AGAIN_AFTER_MS);
      answer = await send(pick);
    }
    if (answer.ok) return;
    const { folderPath, slug, revision, theme } = pick;
    if (answer.reason === 'parked') {
      log.info('[template-kit] the build parked while choosing — resuming it with this pick');
      resumeParked(folderPath, slug ? { slug, revision, chosenTheme: theme ?? null } : null);
    } else if (answer.reason === 'too-late' && slug) {
      showToast(t('templatePicker.tooLate'), { kind: 'info' });
    }
  } catch (error) {
    log.error('[template-kit] failed to record choice', String(error).slice(0, 120));
  }
}

/** Without a connection it is sent again until the service has it: the build waits for it. */
async function send(pick: KitPick): Promise<KitPickAnswer> {
  for (let tries = 1; ; tries++) {
    try {
      return await sendOnce(pick);
    } catch (error) {
      if (!classifyNetworkError(error).transient || tries === MOST_TRIES) throw error;
      log.warn('[template-kit] the choice is not sent yet', tries);
      await untilOnline(Math.min(tries * AGAIN_AFTER_MS, MOST_WAIT_MS));
    }
  }
}

/** It arrives also when the person closes the window right after choosing. */
async function sendOnce(pick: KitPick): Promise<KitPickAnswer> {
  const answer = await fetch(`${apiBase()}/ai/gen/template-kit`, {
    method: 'POST',
    credentials: 'include',
    keepalive: true,
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify(pick),
  });
  if (!answer.ok) throw Object.assign(new Error(`template-kit ${answer.status}`), { status: answer.status });
  return (await answer.json()) as KitPickAnswer;
}

function isEarly({ ok, reason }: KitPickAnswer): boolean {
  return !ok && (reason === 'no-job' || reason === 'parked-soon');
}
