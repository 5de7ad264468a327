// The words on the picture: adding a label, and the text, style, colour and size of the chosen one.

import { Plus, Trash2 } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { LABEL_COLORS, LABEL_STYLES, type TextLabel } from '#shared/service/image-routes.ts';
import { Button, IconButton } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { outputSize, withLabel } from '../recipe.ts';
import { Slider } from '../slider.tsx';
import { labelPx, textColors } from '../text-labels.ts';
import type { Studio } from '../use-studio.ts';
import { PanelSection } from './panel-section.tsx';

/**
 * Limits what is typed or pasted into the field. It counts UTF-16 units, so one emoji can use up
 * two or more, and it doesn't shorten a text that is set from code.
 */
const MOST_LETTERS = 200;

/**
 * Labels are kept in the recipe and only the id of the chosen one beside it, so each edit builds a
 * new recipe and the label is looked up again on the next render.
 */
export function LabelSections({
  studio: { cur, recipe, labelId, choose, setRecipe },
}: {
  studio: Studio;
}): ReactNode {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  const adder = useRef<HTMLButtonElement>(null);
  // Undefined when nothing is chosen or the id is no longer in the recipe; the whole section below
  // the add button then disappears.
  const label = recipe.texts.find(({ id }) => id === labelId);

  // The new label takes its style, colour and size from the last in the list, which need not be
  // the chosen one. Its id, text and place come after the spread and so replace the copied ones.
  // Heights run 0.5, 0.64, 0.78, and then 0.82 % 0.8 wraps round to give 0.12.
  const add = (): void => {
    const last = recipe.texts.at(-1);
    const added: TextLabel = {
      ...(last ?? { style: 'pill', color: 'ink', size: 0.045 }),
      id: crypto.randomUUID(),
      text: t('imageEditor.newLabel'),
      // Under the one before it, and at the top again when there is no room.
      x: 0.5,
      y: last ? 0.1 + ((last.y + 0.04) % 0.8) : 0.5,
    };
    // The text field exists only while a label is chosen, so it must be rendered before the next
    // lines run. Without the flush the ref would still be null for a first label, and for a later
    // one the field would still hold the previous label's text.
    flushSync(() =>
      choose({ recipe: { ...recipe, texts: [...recipe.texts, added] }, labelId: added.id, compare: false }),
    );
    // Selecting the starting words lets the first key typed replace them.
    field.current?.focus();
    field.current?.select();
  };
  // The last of the remaining labels becomes the chosen one, or none when the list is empty. In
  // that case the pressed button goes away with its section, so focus moves to the add button,
  // which is always rendered, instead of being lost.
  const remove = (): void => {
    const texts = recipe.texts.filter(({ id }) => id !== labelId);
    choose({ recipe: { ...recipe, texts }, labelId: texts.at(-1)?.id ?? null });
    adder.current?.focus();
  };
  // Takes only the fields that differ; `withLabel` merges them into the label with this id and
  // leaves the others as they are.
  const change = (part: Partial<TextLabel>): void => setRecipe(withLabel(recipe, labelId ?? '', part));

  return (
    <>
      <Button ref={adder} look="outline" onClick={add}>
        <Plus size={16} aria-hidden="true" />
        {t('imageEditor.addLabel')}
      </Button>
      {label && (
        <PanelSection title={t('imageEditor.label')}>
          <div className="ie-row">
            <input
              ref={field}
              className="ds-field"
              dir="auto"
              maxLength={MOST_LETTERS}
              aria-label={t('imageEditor.labelText')}
              value={label.text}
              onChange={({ target }) => change({ text: target.value })}
            />
            <IconButton label={t('imageEditor.removeLabel')} onClick={remove}>
              <Trash2 size={16} aria-hidden="true" />
            </IconButton>
          </div>
          <div className="ie-row">
            <div className="ie-chips">
              {LABEL_STYLES.map((style) => (
                <Chip key={style} isChosen={style === label.style} onClick={() => change({ style })}>
                  {t(`imageEditor.style.${style}`)}
                </Chip>
              ))}
            </div>
            {LABEL_COLORS.map((color) => (
              <button
                key={color}
                type="button"
                className="ie-colour"
                style={{ backgroundColor: textColors('plain', color).text }}
                aria-label={t(`imageEditor.color.${color}`)}
                aria-pressed={color === label.color}
                onClick={() => change({ color })}
              />
            ))}
          </div>
          <Slider
            label={t('imageEditor.labelSize')}
            shown={t('imageEditor.px', {
              n: Math.round(labelPx(label, outputSize(cur.picture.natural, recipe).width)),
            })}
            min={0.015}
            max={0.2}
            step={0.001}
            value={label.size}
            onChange={(size) => change({ size })}
          />
        </PanelSection>
      )}
    </>
  );
}
