// What guards the person's files, and who comes to them, in the settings.
import { WithoutAskingDoor } from '../../rules/pieces/without-asking-door.tsx';
import { GiftBlocksRow } from '../../thread/blocking/gift-blocks-row.tsx';
import type { SettingsRows } from '../you/row-table.ts';
import { FoldersRow } from './folders-row.tsx';
import { OwnReachRow, OwnUnlockRow, SafetyCodeRow } from './own-rows.tsx';
import { SharePin } from './share-pin.tsx';

/**
 * Each key stands for one settings row, and its value is the component that draws it from `ctx`.
 */
export const securityRows: SettingsRows = {
  shareLine: SharePin,
  folders: FoldersRow,
  // This door and the gift blocks below take props of their own, so small wrappers pick those out
  // of `ctx`.
  withoutAsking: ({ ctx: { t, host } }) => <WithoutAskingDoor t={t} always folders={host.folders} />,
  giftBlocks: ({ ctx: { host, say } }) => <GiftBlocksRow host={host} say={say} />,
  ownReach: OwnReachRow,
  ownUnlock: OwnUnlockRow,
  safetyCode: SafetyCodeRow,
};
