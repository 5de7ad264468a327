// The people and teams that a host knows, read once a minute at most, or again where some of them couldn't be read.
import type { TeammatePerson, TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { buildDirectory, type PeopleDirectory } from '../people/directory.ts';

export interface KnownPeople {
  /** When it was read. */
  at: number;
  dir: PeopleDirectory;
  /** The workspace of asks to one's own computers; null when there is none at all. */
  selfWs: string | null;
}

type PeopleHost = Pick<TeammateHost, 'workspaces' | 'people'>;

const DIR_FRESH_MS = 60_000;
const known = new WeakMap<PeopleHost, KnownPeople>();
const log = createLogger('summon');

/** Fails when the workspaces can't be read. A team whose people can't be read has none. */
export async function loadDirectory(host: PeopleHost): Promise<KnownPeople> {
  const last = known.get(host);
  if (last && Date.now() - last.at < DIR_FRESH_MS) return last;
  const workspaces = await host.workspaces();
  let isWhole = true;
  const teams = await Promise.all(
    workspaces
      .filter(({ enabled }) => enabled !== false)
      .map(async ({ id, name, kind }) => {
        const people = kind === 'PERSONAL' ? [] : await peopleOf(host, id);
        isWhole &&= people !== null;
        return { id, name, kind, people: people ?? [] };
      }),
  );
  const personal = workspaces.find(({ kind }) => kind === 'PERSONAL') ?? workspaces[0];
  const dir = { ...buildDirectory(teams), members: teams.flatMap(({ people }) => people) };
  const read = { at: Date.now(), dir, selfWs: personal?.id ?? null };
  if (isWhole) known.set(host, read);
  return read;
}

/** Null when they can't be read. */
async function peopleOf(host: PeopleHost, id: TeammateWorkspaceView['id']): Promise<TeammatePerson[] | null> {
  try {
    return await host.people(id);
  } catch (error) {
    const err = (error as Error)?.name || 'error';
    log.warn('[summon] people read failed', { ws: id.slice(0, 8), err });
    return null;
  }
}
