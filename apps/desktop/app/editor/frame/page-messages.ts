// Takes what the open page's frame says to everybody who listens for it.
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { openFromPage } from '../view/typed-after-enter.ts';

/** Each has a field to type in, and the page keeps for it what is typed meanwhile. */
const HAVE_FIELD: ReadonlySet<unknown> = new Set<DocUiMessage['open']>([
  'menus',
  'find',
  'openFile',
  'equation',
  'inlineEquation',
  'characters',
]);

export function takePageMessage(channel: string, payload: unknown): void {
  const take = () => takeFrameReport(channel, payload);
  const hasField = channel === 'doc:ui' && HAVE_FIELD.has((payload as DocUiMessage | undefined)?.open);
  if (hasField || channel === 'shortcuts:open') openFromPage(take);
  else take();
}
