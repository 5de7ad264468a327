// The commands of the open page, as the menus and their search show them.
import { useMemo } from 'react';
import { useDeviceSpeech } from '../../core/ai/device-speech.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pageState } from '../reports/page-state.ts';
import { thingsAtHand } from './at-hand.ts';
import { documentMenus } from './document-menus.ts';
import type { MenuItem } from './menu-item.ts';
import { openMenus } from './open-menus.ts';
import { ownInsertItems, ownInserts } from './own-inserts.ts';

const NONE: MenuItem[] = [];

export function useMenuItems(): MenuItem[] {
  const { t } = useTranslation();
  const open = useStore(openMenus);
  const commands = useStore(pageState, (page) => page.commands);
  const things = useStore(pageState, thingsAtHand);
  const inserts = useStore(ownInserts);
  const speech = useDeviceSpeech();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the menus ask for it themselves.
  return useMemo(
    // A frame that hasn't said what it knows is not doubted.
    () =>
      open
        ? [
            ...documentMenus(
              t,
              open.canEdit,
              open.doors,
              (command) => !commands.size || commands.has(command),
              things,
            ),
            ...(open.canEdit ? ownInsertItems(t, inserts) : []),
          ]
        : NONE,
    [t, open, commands, things, inserts, speech],
  );
}
