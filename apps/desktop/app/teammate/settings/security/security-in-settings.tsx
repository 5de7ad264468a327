// What guards the person's files, and who comes to them, in the settings.
import { GiftBlocksRow } from '../../thread/blocking/gift-blocks-row.tsx';
import type { SettingsRows } from '../you/row-table.ts';

export const securityRows: SettingsRows = {
  giftBlocks: ({ ctx }) => <GiftBlocksRow host={ctx.host} say={ctx.say} />,
};
