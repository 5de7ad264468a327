// What a person's devices tell each other about standing rules. Each note is sealed for one device, and waits until that one has
// taken it.
import { isId } from '#shared/teammate/patterns.ts';
import type { RuleNoteRoutes } from '#shared/teammate/routes.ts';
import { type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { envelopeIn } from './asks.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { newId } from './teammate-store.ts';

interface KeptNote {
  id: string;
  from: string;
  to: string;
  slot?: string;
  sealed: NonNullable<ReturnType<typeof envelopeIn>>;
}

const MOST = 200;

/**
 * One list holds the notes of all people; each route looks the device up with the caller's id, and
 * that keeps them apart.
 */
export function ruleNoteRoutes({ store, tellTeammate }: TeammateWorld): RoutesFor<RuleNoteRoutes> {
  const notes = store.list<KeptNote[]>('rule-notes', []);
  return {
    'POST /teammate/devices/:device/rules': signedIn(async ({ person, param, json }) => {
      const { deviceId, sealed, slot } = await json();
      const [from, to] = [store.deviceOf(person.id, deviceId), store.deviceOf(person.id, param('device'))];
      const envelope = envelopeIn(sealed);
      if (!from || !to) return refusal(404, 'No such device', 'DeviceUnknown');
      if (!envelope) return refusal(400, 'A note is sealed');
      const isSame = (note: KeptNote) => note.to === to.id && note.from === from.id && note.slot === slot;
      // Only a valid slot can match an earlier note; without one, each note waits beside the
      // others.
      const before = isId(slot) ? notes.value.findIndex(isSame) : -1;
      const waiting = notes.value.filter((note) => note.to === to.id).length;
      // A replacement doesn't raise the number waiting, so it passes even at 200, where a note for
      // a new slot is refused.
      if (before < 0 && waiting >= MOST) return refusal(429, 'Too many wait there already', 'RATE_LIMITED');
      if (before >= 0) notes.value.splice(before, 1);
      // Under an id of its own: the device may just be taking the one before.
      const note = { id: newId(), from: from.id, to: to.id, sealed: envelope };
      // The new note goes to the end, so a replacement loses the earlier one's place. An invalid
      // slot is dropped without an error.
      notes.value.push(isId(slot) ? { ...note, slot } : note);
      notes.keep();
      // The message carries the receiving device's id and not the note, which the GET route hands
      // out.
      tellTeammate(person.id, 'choice', { ruleNotesFor: to.id });
      return { success: true };
    }),
    'GET /teammate/devices/:device/rules': signedIn(({ person, param }) => {
      const device = store.deviceOf(person.id, param('device'));
      if (!device) return refusal(404, 'No such device', 'DeviceUnknown');
      // Reading takes nothing away: a note comes again until it is deleted or replaced.
      const own = notes.value.filter(({ to }) => to === device.id);
      return { notes: own.map(({ id, from, sealed }) => ({ id, from, sealed })) };
    }),
    'DELETE /teammate/devices/:device/rules/:note': signedIn(({ person, param }) => {
      const device = store.deviceOf(person.id, param('device'));
      // With an unknown device, device?.id is undefined and matches no note. Deleting what is
      // already gone succeeds, so the call can be repeated.
      const at = notes.value.findIndex(({ id, to }) => id === param('note') && to === device?.id);
      if (at >= 0) notes.value.splice(at, 1);
      notes.keep();
      return { success: true };
    }),
  };
}
