// What the person wants to hear of the open document.
import { type ReactNode, useState } from 'react';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { apiFetch } from '../../../core/service/api-client.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import './notify.css';

/**
 * The order here is the order of the radio buttons, which the browser test picks by position. Each
 * value is also what the PUT sends and the end of its label's translation key.
 */
const CHOICES = ['all', 'mine', 'none'] as const;
type Choice = (typeof CHOICES)[number];

export function NotifyDialog({ doors, onClose }: DocumentToolProps): ReactNode {
  const { t } = useTranslation();
  useKeyboardReturn();
  const pageId = doors.pageId();
  const route = pageId && `/pages/${encodeURIComponent(pageId)}/notifications`;
  const { answer, ...read } = useAnswer(
    'notify',
    route,
    (signal) => apiFetch<{ comments?: Choice }>('GET', route!, undefined, { signal }),
    t('settings.loadFailed'),
  );
  // Null means that nothing has been picked since the dialog opened, so the answer that was read
  // decides.
  const [wanted, setWanted] = useState<Choice | null>(null);
  // This may only come after the hooks above, because React needs the same hooks in each render.
  if (!route) return null;
  // An answer without `comments` counts as 'all', but no answer at all leaves every button
  // unchecked. With 'mine' read and 'none' just picked, 'none' shows.
  const chosen = wanted ?? (answer && (answer.comments ?? 'all'));
  const choose = async (next: Choice) => {
    const before = wanted;
    setWanted(next);
    try {
      await apiFetch('PUT', route, { comments: next });
    } catch {
      // Going back to null brings the answer that was read into view again.
      setWanted(before);
      showToast(t('activity.notKept'), { kind: 'error' });
    }
  };
  return (
    <QuietDialog title={t('activity.notify')} onClose={onClose} testId="notify-dialog">
      <Unread {...read} />
      <fieldset className="nt-choices" disabled={!answer}>
        <legend>{t('activity.comments')}</legend>
        {CHOICES.map((choice) => (
          <label key={choice}>
            <input
              type="radio"
              name="notify"
              checked={choice === chosen}
              onChange={() => void choose(choice)}
            />
            {t(`activity.comments.${choice}`)}
          </label>
        ))}
      </fieldset>
    </QuietDialog>
  );
}
