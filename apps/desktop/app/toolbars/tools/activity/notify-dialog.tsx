// What the person wants to hear of the open document.
import { type ReactNode, useEffect, useState } from 'react';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import './notify.css';

const CHOICES = ['all', 'mine', 'none'] as const;
type Choice = (typeof CHOICES)[number];

export function NotifyDialog({ doors, onClose }: DocumentToolProps): ReactNode {
  const { t } = useTranslation();
  useKeyboardReturn();
  const pageId = doors.pageId();
  const route = pageId && `/pages/${encodeURIComponent(pageId)}/notifications`;
  const [chosen, setChosen] = useState<Choice | null>(null);
  useEffect(() => {
    if (!route) return;
    apiFetch<{ comments?: Choice }>('GET', route).then(
      ({ comments }) => setChosen(comments ?? 'all'),
      () => setChosen('all'),
    );
  }, [route]);
  if (!route) return null;
  const choose = async (next: Choice) => {
    const before = chosen;
    setChosen(next);
    try {
      await apiFetch('PUT', route, { comments: next });
    } catch {
      setChosen(before);
      showToast(t('activity.notKept'), { kind: 'error' });
    }
  };
  return (
    <QuietDialog title={t('activity.notify')} onClose={onClose} testId="notify-dialog">
      <fieldset className="nt-choices" disabled={chosen === null}>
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
