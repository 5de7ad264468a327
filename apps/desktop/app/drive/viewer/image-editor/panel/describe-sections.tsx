// Telling Vyr what to change, in a marked spot or in the whole picture, or having it drawn again.

import { type ReactNode, useId, useRef } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { sendOnEnter } from '../../../../core/kit/request/request-field.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Studio } from '../use-studio.ts';
import { PanelSection } from './panel-section.tsx';

/**
 * Keyed by the scope ids, so the list follows the chosen scope directly. Each entry is the last
 * part of a key under `imageEditor.suggest`, not the words themselves, so a new entry needs a text
 * there too.
 */
const SUGGESTIONS = { spot: ['remove', 'blur', 'brighten'], whole: ['evening', 'watercolour', 'plainGround'] };

/**
 * The instruction and the scope live in the studio and are changed through `choose`; nothing is
 * copied here. Redrawing is off while `dirty`: the redraw request in picture-versions.ts carries
 * only the file's key, so adjustments that aren't saved could not be part of it.
 */
export function DescribeSections({ studio }: { studio: Studio }): ReactNode {
  const { t } = useTranslation();
  const { scope, instruction, hindrance, dirty, working, choose } = studio;
  const field = useRef<HTMLTextAreaElement>(null);
  const helpId = useId();
  // Only these three colour the help line as a warning. Other hindrances still show their own help
  // text, and null shows the one for `ready`.
  const isWarning = hindrance === 'unsaved' || hindrance === 'tooSmall' || hindrance === 'tooLarge';

  // Replaces whatever was typed instead of adding to it. Focus then moves to the field, where the
  // words can be edited or sent with the keyboard.
  const suggest = (words: string): void => {
    choose({ instruction: words });
    field.current?.focus();
  };

  return (
    <>
      <PanelSection title={t('imageEditor.where')}>
        <div className="ie-chips">
          {(['spot', 'whole'] as const).map((id) => (
            <Chip key={id} isChosen={id === scope} onClick={() => choose({ scope: id })}>
              {t(`imageEditor.scope.${id}`)}
            </Chip>
          ))}
        </div>
      </PanelSection>
      <PanelSection title={t('imageEditor.what')}>
        <textarea
          ref={field}
          className="ds-field"
          rows={3}
          dir="auto"
          aria-label={t('imageEditor.what')}
          aria-describedby={helpId}
          placeholder={t(`imageEditor.example.${scope}`)}
          value={instruction}
          onChange={({ target }) => choose({ instruction: target.value })}
          onKeyDown={sendOnEnter(() => void studio.runChange())}
        />
        <div className="ie-chips">
          {SUGGESTIONS[scope].map((id) => {
            // The translated words are both the chip's label and the instruction it fills in.
            const words = t(`imageEditor.suggest.${id}`);
            return (
              <Chip key={id} onClick={() => suggest(words)}>
                {words}
              </Chip>
            );
          })}
        </div>
        <p id={helpId} className="ie-help" aria-live="polite" data-warns={isWarning || undefined}>
          {t(`imageEditor.help.${hindrance ?? 'ready'}`)}
        </p>
      </PanelSection>
      <div className="ie-note">
        <p>{t('imageEditor.redrawNote')}</p>
        <Button look="outline" busy={working === 'redraw'} disabled={dirty} onClick={studio.runRedraw}>
          {t('imageEditor.redraw')}
        </Button>
      </div>
      <p className="ie-help">{t('imageEditor.disclosure')}</p>
    </>
  );
}
