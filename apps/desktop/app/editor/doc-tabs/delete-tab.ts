// A tab goes with its sub-tabs, after a question where it has some. It can be brought back as long as nothing else is done.
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import type { Translate } from '../../core/words/translate.ts';
import { afterNextEdit } from '../reports/next-edit.ts';

interface DeletedTab {
  name: string;
  hasSubtabs: boolean;
  /** Has it deleted, unless somebody else has done so: then it answers false. */
  take(): boolean;
  onUndo(): void;
}

/** By then the frame has taken the tab away, and the shell has heard of it. */
const DELETED_AFTER_MS = 260;

export async function deleteTab(tab: DeletedTab, rail: HTMLElement | null, t: Translate): Promise<void> {
  const { name, hasSubtabs, take, onUndo } = tab;
  const question = t('doc.deleteTabs', { name });
  if (hasSubtabs && !(await showConfirmOverlay(question, { danger: true, confirmLabel: t('doc.deleteTab') })))
    return;
  if (!take()) return;
  const toast = showToast(t('doc.tabDeleted', { name }), {
    action: { label: t('common.undo'), onClick: onUndo },
  });
  // It takes back what was done last, so it is for as long as that is the deletion.
  afterNextEdit(toast.dismiss);
  // The row that had the keyboard is gone. Whoever is somewhere else by then stays there.
  setTimeout(() => {
    const { activeElement: now } = document;
    if (!now || now === document.body || rail?.contains(now)) focusShownTab(rail);
  }, DELETED_AFTER_MS);
}

export function focusShownTab(rail: HTMLElement | null): void {
  rail?.querySelector<HTMLElement>('.tr-tabs [data-active] .tr-name')?.focus();
}
