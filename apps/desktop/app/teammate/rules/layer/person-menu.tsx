// In the menu of a person: what they get without asking.
import { Zap } from 'lucide-react';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { createStore } from '../../../core/store.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { rulesStore } from '../client/rules-client.ts';
import { isGrantTo } from '../sheet/grant-to.ts';

/** Whose grants are looked at. */
export const lookedAt = createStore<{ personId: string; name: string } | null>(null);

/** None for somebody who gets nothing. */
export function personMenu({ t, th }: ThreadEnv): DriveMenuItem[] {
  const { userId: personId, name } = th;
  if (
    !personId ||
    !rulesStore()
      .get()
      .rules.some((rule) => rule.on && isGrantTo(rule, personId))
  )
    return [];
  const label = t('teammate.remember.person.menu');
  const onSelect = (): void => lookedAt.set({ personId, name });
  return [{ id: 'without-asking', label, icon: <Zap size={16} />, onSelect }];
}
