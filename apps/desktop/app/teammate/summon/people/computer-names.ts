// What people's computers are called in running text.
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';

/** By its own name where that says whose it is, and it is their only one. */
export function theirComputer(
  person: Pick<TeammatePerson, 'devices'> | null | undefined,
  displayName: string,
  t: Translate,
): string {
  const name = firstOf(displayName);
  const [only, ...others] = person?.devices.filter(({ kind }) => kind === 'agent') ?? [];
  const isTheirs = only?.name.toLowerCase().startsWith(name.toLowerCase());
  return only && isTheirs && !others.length ? only.name : t('teammate.thread.theirComputer', { name });
}

/** `cap`: at the beginning of a sentence. */
export function myComputer(
  { t, tm }: { t: Translate; tm: { state: Pick<ThreadEnv['tm']['state'], 'myDevices'> } },
  { cap = false }: { cap?: boolean } = {},
): string {
  const computers = tm.state.myDevices.filter(
    ({ kind, platform, revokedAt }) => kind === 'agent' && platform !== 'web' && !revokedAt,
  );
  const name = computers.length === 1 ? computers[0]!.name : '';
  if (name) return t(cap ? 'teammate.thread.yourNamed' : 'teammate.thread.yourNamedInline', { name });
  return t(cap ? 'teammate.thread.yourComputerCap' : 'teammate.thread.yourComputer');
}
