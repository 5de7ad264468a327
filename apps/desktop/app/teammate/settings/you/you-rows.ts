// Which rows each tab of the person's settings holds, in their order. One that has nothing to show here draws nothing.
import type { SettingsTab } from '../stack/step-names.ts';

export interface TabContext {
  /** This device shares folders. */
  shares: boolean;
  /** It has a key that opens the search panel. */
  shortcuts: boolean;
}

/** Who finds the person, and who reaches them. */
const REACH = ['findable', 'firms', 'giftBlocks'] as const;

const SHARING = ['shareLine', 'folders', 'withoutAsking'] as const;
const DEVICES = ['deviceList', 'ownReach', 'ownUnlock', 'safetyCode'] as const;
const COMPUTER = ['thisDevice', 'appearance', 'photoPeople', 'alertRows', 'credits', 'labs'] as const;
const SHORTCUTS = ['shortcutRows'] as const;
const ACCOUNT = ['me', 'phone', 'passkeys'] as const;
const ACCOUNT_END = ['learned', 'report', 'signOut', 'deleteAccount'] as const;

export type RowId = (
  | typeof REACH
  | typeof SHARING
  | typeof DEVICES
  | typeof COMPUTER
  | typeof SHORTCUTS
  | typeof ACCOUNT
  | typeof ACCOUNT_END
)[number];

export function youRows(tab: string, { shares, shortcuts }: TabContext): readonly RowId[] {
  switch (tab as SettingsTab) {
    case 'sharing':
      return shares ? [...SHARING, ...REACH] : [];
    case 'devices':
      return DEVICES;
    case 'computer':
      return COMPUTER;
    case 'shortcuts':
      return shortcuts ? SHORTCUTS : [];
    case 'account':
      return [...ACCOUNT, ...(shares ? [] : REACH), ...ACCOUNT_END];
    default:
      return [];
  }
}
