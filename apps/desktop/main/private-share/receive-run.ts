// One round of looking for what has arrived. Rounds never overlap.
import type { LandedPackage } from '#shared/shell/private-share.ts';
import type { ShareService } from './share-service.ts';

export interface ReceiveRunOptions {
  service: () => Promise<ShareService | null>;
  /** Told when something has landed. */
  landed: (received: LandedPackage[]) => Promise<void> | void;
}

export function receiveRun({
  service,
  landed,
}: ReceiveRunOptions): () => Promise<{ received: LandedPackage[] }> {
  let isRunning = false;
  return async () => {
    if (isRunning) return { received: [] };
    isRunning = true;
    try {
      const sharing = await service();
      if (!sharing) return { received: [] };
      const received = await sharing.receive();
      // Whoever has signed up since is known before keys are sealed for their devices.
      await sharing.learnInvitees().catch(() => {});
      await sharing
        .reseal()
        .catch((error) => console.warn(`[private-share] reseal failed: ${words(error, 80)}`));
      if (received.length) await landed(received);
      return { received };
    } catch (error) {
      const why = words(error, 120);
      if (!/signed-out|account-changed/.test(why)) console.warn(`[private-share] receive failed: ${why}`);
      return { received: [] };
    } finally {
      isRunning = false;
    }
  };
}

export function words(error: unknown, length: number): string {
  return String((error as Error)?.message ?? error).slice(0, length);
}
