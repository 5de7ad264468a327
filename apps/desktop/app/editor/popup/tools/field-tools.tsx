// What the card offers for a field of a form: whether it must be filled in, and what can be chosen in it.
import { type ReactNode, useId, useMemo, useState } from 'react';
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Tick } from './tool-parts.tsx';

export function RequiredSwitch({
  context,
  onToggleRequired,
}: {
  context: SingleContextMenu;
  onToggleRequired(required: boolean): void;
}): ReactNode {
  const { t } = useTranslation();
  // Read from the context in the first render only; after that the switch keeps its own state and
  // shows a click without waiting for a new context.
  const [isRequired, setRequired] = useState('required' in context.attributes);
  return (
    <button
      type="button"
      className="ds-menu-row"
      role="switch"
      aria-checked={isRequired}
      data-testid="tool-required"
      onClick={() => {
        // Both calls use the value of this render, so what is shown and what is told agree.
        setRequired(!isRequired);
        onToggleRequired(!isRequired);
      }}
    >
      <Tick on={isRequired} />
      {t('contextMenu.required')}
    </button>
  );
}

/** The choices of a list, one in each line. */
export function OptionsEditor({
  context,
  onUpdateOptions,
}: {
  context: SingleContextMenu;
  onUpdateOptions(options: string[]): void;
}): ReactNode {
  const { t } = useTranslation();
  const fieldId = useId();
  // Serves as the starting text and as the mark for "nothing changed". Kept between renders, as
  // the markup would otherwise be parsed at each key typed.
  const before = useMemo(() => optionsIn(context.outerHTML).join('\n'), [context.outerHTML]);
  const [text, setText] = useState(before);
  // What would be saved: ' a ', an empty line and 'b' become ['a', 'b']. With nothing left the
  // button is off, so a list cannot be saved without choices.
  const options = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  return (
    <div className="lxp-options">
      <label className="lxp-row-name" htmlFor={fieldId}>
        {t('contextMenu.options')}
      </label>
      <textarea
        id={fieldId}
        className="ds-field"
        rows={4}
        value={text}
        data-testid="tool-options"
        onChange={(event) => setText(event.target.value)}
      />
      <Button
        look="outline"
        disabled={!options.length || text === before}
        onClick={() => onUpdateOptions(options)}
      >
        {t('contextMenu.saveOptions')}
      </Button>
    </div>
  );
}

/**
 * Takes the words of each option and not its value attribute. The markup is parsed into a document
 * of its own, apart from the page.
 */
function optionsIn(html: string): string[] {
  const parsed = new DOMParser().parseFromString(html, 'text/html');
  return [...parsed.querySelectorAll('option')].map((option) => option.textContent.trim()).filter(Boolean);
}
