// What a person's devices did with the person's files, told to the person's other devices: sealed for each, so that the
// service learns nothing but that there is a note.
import type { DeviceKey } from '../../crypto/device-key.ts';
import type { AskTeammate } from '../ask-service.ts';
import type { ActivityPlaintext } from '../records/offers.ts';
import { openActivityWithKey, sealActivityWithKey } from '../sealed/activity.ts';
import type { ActivityNote } from './chain-ui.ts';
import type { OwnLog } from './own-log.ts';
import { chainDeviceVouches } from './verify-chain.ts';

export interface NotesOf {
  log: OwnLog;
  ask: AskTeammate;
  deviceId: string;
  key: DeviceKey;
}

/** Those left for this device, by members of the log. What another device has verified of the log is compared. */
export async function readNotes({ log, ask, deviceId, key }: NotesOf): Promise<ActivityNote[]> {
  await log.refresh();
  const [{ items }, listed] = await Promise.all([
    ask('GET /teammate/trust/activity', {}, { query: { deviceId } }),
    ask('GET /teammate/devices', {}).catch(() => null),
  ]);
  const nameOf = (id: string | null) => listed?.devices.find((device) => device.id === id)?.name ?? null;
  const notes: ActivityNote[] = [];
  for (const { id, senderDeviceId, sealed } of items) {
    const sender = log.view()?.devices.get(senderDeviceId);
    const note = sender && (await openActivityWithKey(sealed, key, sender.boxPk));
    if (!note) continue;
    if (note.head && senderDeviceId !== deviceId) await log.notePeerHead(note.head, senderDeviceId);
    const { kind, from, name, sensitive, answered, at } = note;
    // A computer also tells what others have got from it.
    const by = chainDeviceVouches(sender) ? note.by : senderDeviceId;
    notes.push({
      id,
      kind,
      by,
      byName: nameOf(by),
      from,
      fromName: nameOf(from),
      ...(name !== undefined && { name }),
      sensitive: sensitive === true,
      ...(answered !== undefined && { answered }),
      at,
    });
  }
  return notes;
}

/** For every member of the log, this device among them. */
export async function leaveNote({ log, ask, deviceId, key }: NotesOf, note: ActivityPlaintext): Promise<void> {
  const members = [...(log.view()?.devices.values() ?? [])];
  const sealed = await Promise.allSettled(
    members.map(async ({ deviceId: recipientDeviceId, boxPk }) => ({
      recipientDeviceId,
      sealed: await sealActivityWithKey(key, boxPk, note),
    })),
  );
  const copies = sealed.flatMap((copy) => (copy.status === 'fulfilled' ? [copy.value] : []));
  await ask('POST /teammate/trust/activity', {}, { body: { copies, deviceId } });
}
