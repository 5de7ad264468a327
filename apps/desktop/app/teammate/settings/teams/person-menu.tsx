// In the menu of a person's thread: their page in the team.
import { UserRound } from 'lucide-react';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { sheetStack } from '../stack/sheet-stack.ts';
import { stepContext } from '../stack/use-teammate-standalone.ts';

/** None for somebody outside the team that is shown. */
export function aboutPerson({ t, th }: ThreadEnv): DriveMenuItem[] {
  const { userId, name } = th;
  if (!userId || !stepContext.get()?.sa.people?.some((one) => one.userId === userId)) return [];
  const label = t('teammate.person.about', { name: firstOf(name) });
  const onSelect = (): void => void sheetStack.go(`person:${userId}`);
  return [{ id: 'about', label, icon: <UserRound size={16} />, onSelect }];
}
