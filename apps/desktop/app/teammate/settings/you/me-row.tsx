// The person themself. Their name and picture are those of the whole program, and are changed there.
import type { ReactNode } from 'react';
import { hasScreen } from '../../../core/overlays/known-screens.ts';
import { openOverlay } from '../../../core/overlays/open-overlays.ts';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { Av } from '../../summon/people/avatar.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from './setting-row.tsx';

/** The settings of the whole program. */
const SETTINGS = 'settings';

export function MeRow({ ctx: { t, tm, close } }: { ctx: StepContext }): ReactNode {
  const user = useStore(session, (now) => now.user);
  const name = user?.displayName ?? tm.state.me?.displayName;
  if (!name) return null;
  const face = <Av name={name} id={user?.id ?? name} url={user?.avatarUrl ?? null} size="lg" />;
  const open = hasScreen(SETTINGS) && { onOpen: () => close(() => openOverlay(SETTINGS)) };
  return (
    <SettingRow
      {...open}
      testId="settings-me"
      face={face}
      title={<bdi>{name}</bdi>}
      sub={open ? t('teammateStandalone.you.meLine') : user?.email}
    />
  );
}
