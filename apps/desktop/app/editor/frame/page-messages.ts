// Takes what the open page's frame says to everybody who listens for it, as far as a page may say it.
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { pageMay } from '#shared/frame/page-may.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { isWholeReport } from '../reports/whole-reports.ts';
import { openFromPage } from '../view/typed-after-enter.ts';
import { hearPressed, mayAskNow, openByPress } from './pressed-in-page.ts';

/** `wasPressed`: whether the page was pressed right before, where the browser tells. */
export function takePageMessage(channel: string, payload: unknown, wasPressed: boolean | null = null): void {
  const may = pageMay(channel, payload);
  if (may === 'never' || !isWholeReport(channel, payload)) return;
  if (may === 'press' && !mayAskNow(wasPressed)) return;
  const take = () => hearPressed(wasPressed, () => takeFrameReport(channel, payload));
  const keysFollow = channel === 'doc:ui' && (payload as DocUiMessage | undefined)?.keysFollow === true;
  const open = () => (keysFollow || channel === 'shortcuts:open' ? openFromPage(take) : take());
  if (may === 'dialog') openByPress(wasPressed, open);
  else open();
}
