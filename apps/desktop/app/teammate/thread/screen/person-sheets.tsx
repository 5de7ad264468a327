// What the menu of a person's thread opens.
import type { ReactNode } from 'react';
import type { PersonDevice } from '#shared/teammate/records/people.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { blocksStoreFor } from '../blocking/blocks-store.ts';
import type { ThreadEnv } from '../thread-env.ts';
import type { TeammateThread } from '../view-model/thread.ts';

/**
 * The sheets are given as functions around import(), so their code isn't loaded along with this
 * module.
 */
const BlockSheet = lazyNamed(() => import('../blocking/block-sheet.tsx'), 'BlockSheet');
const SafetyCodeSheet = lazyNamed(() => import('../people/safety-code-sheet.tsx'), 'SafetyCodeSheet');

export type PersonSheetName = 'block' | 'codes';

export interface PersonSheetProps {
  name: PersonSheetName;
  env: ThreadEnv;
  onClose(): void;
}

/**
 * Every name but 'codes' leads to the block sheet, which needs a thread with a userId.
 */
export function PersonSheet({ name, env, onClose }: PersonSheetProps): ReactNode {
  const { th, tm, host, say } = env;
  if (name === 'codes') {
    return <SafetyCodeSheet displayName={th.name} devices={devicesOf(th)} onClose={onClose} />;
  }
  // The sheet reports the blocked person's id back, and the model then hides the asks from them.
  return (
    <BlockSheet
      person={{ userId: th.userId!, displayName: th.name, avatarUrl: th.avatarUrl ?? null }}
      store={blocksStoreFor(host)}
      say={say}
      onClose={onClose}
      onBlocked={(userId) => tm.actions.hideAsksFrom(userId)}
    />
  );
}

/** The person's own, as far as others may know them. */
export function devicesOf({ person, connection }: TeammateThread): readonly PersonDevice[] {
  // The connection's devices count only where `person` or its list is missing; an empty list of
  // the person's own is kept as it is.
  return person?.devices ?? connection?.person?.devices ?? [];
}
