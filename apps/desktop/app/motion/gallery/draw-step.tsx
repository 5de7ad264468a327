// A new picture: the person says what it shows, Vyr draws it, and it can go into the page.
import { ArrowLeft, Sparkles } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { sendOnEnter } from '../../core/kit/request/request-field.tsx';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { DrawProblem } from './draw.ts';
import type { MediaItem } from './media-item.ts';

/**
 * The parent decides what opening means; the door keeps no state of its own.
 */
export interface DrawDoorProps {
  onOpen(): void;
}

export function DrawDoor({ onOpen }: DrawDoorProps): ReactNode {
  const { t } = useTranslation();
  return (
    <button type="button" className="mg-door" data-testid="media-draw" onClick={onOpen}>
      <Sparkles size={18} aria-hidden="true" />
      <span>
        <strong>{t('mediaGallery.draw')}</strong>
        <small>{t('mediaGallery.drawHint')}</small>
      </span>
    </button>
  );
}

export interface DrawStepProps {
  /**
   * The picture drawn last, held by the parent, so it is still there when the person goes back and
   * opens the step again. Null before the first one.
   */
  drawn: MediaItem | null;
  /** Fails with a `DrawProblem` as its message; null when the person can't have it drawn and knows why. */
  draw(brief: string): Promise<MediaItem | null>;
  onDrawn(item: MediaItem): void;
  onBack(): void;
}

/**
 * Holds the words, the busy state and the last problem, while the picture itself goes up through
 * `onDrawn` and comes back as `drawn`. Leaving the step unmounts it, so the typed words go and the
 * picture stays.
 */
export function DrawStep({ drawn, draw, onDrawn, onBack }: DrawStepProps): ReactNode {
  const { t } = useTranslation();
  const field = useId();
  const [brief, setBrief] = useState('');
  const [isDrawing, setDrawing] = useState(false);
  const [problem, setProblem] = useState<DrawProblem | null>(null);
  const begin = async () => {
    // Enter in the field and the submit button both end up here. Blank words and a second start
    // during a drawing are dropped.
    if (!brief.trim() || isDrawing) return;
    setDrawing(true);
    setProblem(null);
    try {
      const item = await draw(brief.trim());
      // Null leaves no picture and no problem on the screen, since the person has already been
      // told why.
      if (item) onDrawn(item);
    } catch (error) {
      // The cast checks nothing: the message becomes the end of a translation key below, so `draw`
      // has to throw exactly one of the `DrawProblem` words.
      setProblem((error as Error).message as DrawProblem);
    }
    // Reached after a picture, a null and a failure alike, because the catch doesn't throw again.
    setDrawing(false);
  };
  return (
    <form
      className="mg-draw"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        void begin();
      }}
    >
      <div className="mg-row">
        <IconButton label={t('mediaGallery.back')} onClick={onBack}>
          <ArrowLeft size={18} className="mg-turns" />
        </IconButton>
        <label htmlFor={field}>{t('mediaGallery.drawAsk')}</label>
      </div>
      <textarea
        id={field}
        ref={focusOnce}
        className="ds-field"
        rows={3}
        dir="auto"
        value={brief}
        placeholder={t('mediaGallery.drawExample')}
        onChange={({ target }) => setBrief(target.value)}
        onKeyDown={sendOnEnter(() => void begin())}
      />
      {problem && (
        <p className="mg-problem" role="alert">
          {t(`mediaGallery.drawProblem.${problem}`)}
        </p>
      )}
      {(drawn || isDrawing) && (
        <div className="mg-drawn" data-busy={isDrawing || undefined} aria-busy={isDrawing}>
          {drawn && <img src={apiResourceUrl(drawn.url)} alt={drawn.title} />}
        </div>
      )}
      <Button type="submit" look={drawn ? 'outline' : 'primary'} busy={isDrawing} disabled={!brief.trim()}>
        {t(isDrawing ? 'mediaGallery.drawing' : drawn ? 'mediaGallery.drawAgain' : 'mediaGallery.drawGo')}
      </Button>
    </form>
  );
}

/**
 * Stands outside the component so that it is the same function at every render. React calls a ref
 * callback again when it is a new one, and an inline one would pull the focus back at each
 * keystroke. It gets null when the field goes, hence the `?.`.
 */
function focusOnce(field: HTMLTextAreaElement | null): void {
  field?.focus();
}
