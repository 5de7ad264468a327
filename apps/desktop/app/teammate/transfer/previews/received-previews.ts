// Small pictures of files that this computer has received, and their way to the system's own viewer.
import type { TeammateAgentBridge } from '#shared/shell/teammate-agent.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { rememberedPictures } from './remembered-pictures.ts';

type ReceivedBridge = Partial<Pick<TeammateAgentBridge, 'receivedThumbnail' | 'viewReceived'>>;

export function receivedPreviews(
  bridge: ReceivedBridge,
): Required<Pick<TeammateHost, 'receivedThumbnail' | 'viewReceived'>> {
  const remembered = rememberedPictures();
  return {
    async receivedThumbnail({ deliveryId, index, answer }: ReceivedFile) {
      // An answer is a value and not a file, so there is nothing to draw. A bridge without this
      // method gives null too.
      if (answer || !bridge.receivedThumbnail) return null;
      const ask = () => bridge.receivedThumbnail!(deliveryId, index ?? null, 'mid');
      // The index is part of the key, so files of one bundle don't share a picture: file 2 of d1
      // is "d1#2", and a delivery without an index is "d1#".
      return remembered(`${deliveryId}#${index ?? ''}`, ask);
    },
    async viewReceived({ deliveryId, index, answer }: ReceivedFile) {
      if (answer) return;
      // Without an index the argument is left out, where the thumbnail call passes null.
      await (index === undefined
        ? bridge.viewReceived?.(deliveryId)
        : bridge.viewReceived?.(deliveryId, index));
    },
  };
}
