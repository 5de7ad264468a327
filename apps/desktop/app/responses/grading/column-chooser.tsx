// Which quizzes a grade book shows, and in which order.
import { ArrowDown, ArrowUp, Columns3 } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { type ColumnPrefs, withColumnMoved } from './column-prefs.ts';

export interface ColumnChooserProps {
  /** In the order in which they are shown. */
  columns: readonly { id: string; label: string }[];
  /**
   * Ids hidden here but absent from the columns are kept through each change.
   */
  prefs: ColumnPrefs;
  /**
   * Gets a complete new object, with the untouched half carried over. Nothing is stored here, so
   * the parent must pass it back for the boxes and rows to follow.
   */
  onChange(prefs: ColumnPrefs): void;
}

/**
 * Lists hidden columns as well, unchecked, as long as the parent includes them; without them there
 * would be no way to bring one back.
 */
export function ColumnChooser({ columns, prefs, onChange }: ColumnChooserProps): ReactNode {
  const { t } = useTranslation();
  // Ties the button to the menu by id. The browser opens the popover and closes it on a press
  // outside, so no state is needed for that.
  const menu = useId();
  // A move stores this entire list as the order, not just the moved id: with a, b, c, moving c up
  // stores a, c, b. So after one move each listed column has a fixed place.
  const ids = columns.map(({ id }) => id);
  const { hidden } = prefs;
  return (
    <span className="gr-columns">
      <Button popoverTarget={menu}>
        <Columns3 size={16} aria-hidden="true" />
        {t('grading.columns')}
      </Button>
      <div id={menu} popover="auto" className="ds-menu" role="group" aria-label={t('grading.columns')}>
        {columns.map(({ id, label }, at) => (
          <div key={id} className="gr-column-row">
            <label>
              <input
                type="checkbox"
                checked={!hidden.includes(id)}
                onChange={({ target }) =>
                  onChange({
                    ...prefs,
                    hidden: target.checked ? hidden.filter((one) => one !== id) : [...hidden, id],
                  })
                }
              />
              <span dir="auto">{label}</span>
            </label>
            <IconButton
              label={t('grading.moveUp', { name: label })}
              disabled={at === 0}
              onClick={() => onChange({ ...prefs, order: withColumnMoved(ids, id, -1) })}
            >
              <ArrowUp size={14} />
            </IconButton>
            <IconButton
              label={t('grading.moveDown', { name: label })}
              disabled={at === ids.length - 1}
              onClick={() => onChange({ ...prefs, order: withColumnMoved(ids, id, 1) })}
            >
              <ArrowDown size={14} />
            </IconButton>
          </div>
        ))}
      </div>
    </span>
  );
}
