// What a dialog has chosen goes into the page over which it was opened. Another one may be open by then: Back, or a page that
// Vyr has finished, closes no dialog.
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { PageOpening } from '../../editor/frame/page-opening.ts';
import { displayNameOf } from '../files/item-name.ts';

export function putInto(page: PageOpening, command: CommandName, value: object | string): void {
  const text = typeof value === 'string' ? value : JSON.stringify(value);
  if (page.send('toolbar:action', { command, value: text })) return;
  tellPageLeft(page.filePath);
}

export function tellPageLeft(filePath: string): void {
  showToast(t('insert.pageLeft', { name: displayNameOf(filePath) }), { kind: 'info' });
}
