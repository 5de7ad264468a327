// The account remembers what a person has been shown, so that no other device shows it again.
import { isLocalContext } from '../core/host/host.ts';
import { createLogger } from '../core/log/logger.ts';
import { ask } from '../core/service/ask.ts';
import { session } from '../core/session/session.ts';

const log = createLogger('onboarding');

/** On this computer, the device's own store has to do. */
export async function recordSeen(id: string): Promise<void> {
  session.update((now) => {
    const { user } = now;
    // A list that hasn't come yet is unknown: one with this alone would call everything else unseen.
    if (!user?.seenAnnouncements) return now;
    return { ...now, user: { ...user, seenAnnouncements: [...user.seenAnnouncements, id] } };
  });
  if (isLocalContext()) return;
  try {
    await ask('POST /announcements/seen', {}, { body: { id }, silent: true });
  } catch (failure) {
    log.warn('[seen] not recorded', failure);
  }
}
