// What staff note of a team that uses the teammate. It is kept on disk.
import { join } from 'node:path';
import type { PilotNote } from '#shared/service/admin/analytics/teammate-pilot.ts';
import type { World } from '../../../serving/area.ts';
import { KeptList } from '../../../serving/kept-list.ts';
import { oneForEach } from '../../../serving/one-for-each.ts';
import type { Team } from '../../history/teammate-events.ts';

/** By the id of the team's workspace. */
type KeptNote = Partial<PilotNote> & { id: string };

/**
 * None of these sets `pilot`, so `noteOf` takes it from the team itself.
 */
const SAMPLES: readonly KeptNote[] = [
  { id: 'team-0', payment: 'paid' },
  { id: 'team-1', payment: 'committed' },
  { id: 'team-5', payment: 'no' },
];

const notesOf = oneForEach(
  ({ options }: World) => new KeptList<KeptNote>(join(options.folder, 'pilot-notes.json'), SAMPLES),
);

export function noteOf(world: World, { id, isPilot }: Team): PilotNote {
  // What was noted wins over the team's own `isPilot`, also when it is `false`; the defaults only
  // fill in fields that are absent.
  const { pilot = isPilot, payment = null } = notesOf(world).find(id) ?? {};
  return { pilot, payment };
}

export function changeNote(world: World, team: Team, change: Partial<PilotNote>): PilotNote {
  const notes = notesOf(world);
  const known = notes.find(team.id);
  // A change carries one field. A new entry therefore lacks the other, which `noteOf` fills in for
  // the answer.
  if (known) notes.change(known, change);
  else notes.add({ id: team.id, ...change });
  return noteOf(world, team);
}

/** Null when what was sent isn't a note. */
export function noteIn({ pilot, payment }: Record<string, unknown>): Partial<PilotNote> | null {
  const isPayment = (value: unknown): value is PilotNote['payment'] =>
    value === null || value === 'paid' || value === 'committed' || value === 'no';
  if (typeof pilot === 'boolean' && payment === undefined) return { pilot };
  // One field at a time: `{ pilot: true, payment: 'paid' }` fails both tests and gives null. A
  // `payment` of null is valid and takes an earlier one back, whereas a missing one is not.
  return pilot === undefined && isPayment(payment) ? { payment } : null;
}
