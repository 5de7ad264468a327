// Whom the person may ask, and for which folders: their names are opened here, and nowhere on the way.
import { type Pins, pinOf } from '#shared/teammate/devices/pins.ts';
import { askableOpener } from '#shared/teammate/people/open-askable.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { WebLine } from './web-line.ts';

const log = createLogger('teammate');

export function webPeople({ userId, ask, device, pins }: WebLine) {
  let known: Pins = {};
  const openAskable = askableOpener({
    userId,
    keyOf(owner, deviceId) {
      const pin = pinOf(known, deviceId);
      return pin?.userId === owner ? pin.publicKey : null;
    },
    onFailures: (workspaceId, failures) =>
      log.warn('[teammate-askable] lists did not open here', {
        workspace: workspaceId.slice(0, 8),
        failures,
      }),
  });

  /** Makes no device of this browser: looking around isn't taking part. */
  return async (workspaceId: string): Promise<TeammatePerson[]> => {
    const here = await device.atHand();
    const { people } = await ask(
      'GET /teammate/workspaces/:workspace/people',
      { workspace: workspaceId },
      { query: here ? { deviceId: here.id } : {} },
    );
    await pins.notePins(
      people.flatMap(({ userId: owner, devices }) =>
        devices.map(({ id, publicKey, name, platform }) => ({ userId: owner, id, publicKey, name, platform })),
      ),
    );
    known = await pins.load();
    return openAskable(people, workspaceId, here);
  };
}
