// The bar of dictation, at the foot of the page, above what floats there. The caret stays in the page, where the words go.
import { Mic, Square, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { createPortal } from 'react-dom';
import { shellCapabilities } from '../../../core/host/host.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import { keepInPage } from '../../bar/press.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { writtenLanguage } from '../written-language.ts';
import './dictation-bar.css';
import { VOICE_LANGS, voiceLangFor } from './languages.ts';
import { useDictation } from './use-dictation.ts';

export function DictationBar({ page, onClose }: DocumentToolProps): ReactNode {
  const { t } = useTranslation();
  useKeyboardReturn();
  // The language is guessed from the page's text once, when the bar opens; after that only the
  // person's choice changes it.
  const [lang, setLang] = useState(() => voiceLangFor(writtenLanguage(page.readText())));
  // While `speech` is 'fits', the offer to install the model takes the place of the button, the
  // words and the language list. The list is locked during listening, so the language can't be
  // switched there in the middle of a recording.
  const { speech, isListening, interim, problem, start, stop } = useDictation(lang);
  // Looked up once and kept, because React would build the bar anew if the portal's container
  // changed.
  const [sheet] = useState(() => document.querySelector('.lx-main-sheet') ?? document.body);
  return createPortal(
    <section
      className="dct"
      aria-label={t('dictation.title')}
      data-testid="dictation-bar"
      data-listening={isListening || undefined}
      onMouseDown={keepInPage}
      onKeyDown={(event) => {
        // Other keys pass through untouched, so the language list can still be used from the
        // keyboard.
        if (event.key !== 'Escape') return;
        event.preventDefault();
        onClose();
      }}
    >
      {speech === 'fits' ? (
        <ModelOffer />
      ) : (
        <>
          <Button
            look={isListening ? 'danger' : 'primary'}
            aria-pressed={isListening}
            testId="dictate"
            onClick={isListening ? stop : start}
          >
            {isListening ? <Square size={14} aria-hidden="true" /> : <Mic size={16} aria-hidden="true" />}
            {t(isListening ? 'dictation.stop' : 'dictation.start')}
          </Button>
          <p className="dct-said" data-problem={problem || undefined} aria-live="polite" dir="auto">
            {problem ? t(`dictation.${problem}`) : interim || (isListening && t('dictation.listening'))}
          </p>
          <select
            className="ds-field dct-lang"
            aria-label={t('dictation.language')}
            value={lang}
            disabled={isListening}
            onChange={(event) => setLang(event.target.value)}
          >
            {VOICE_LANGS.map(({ tag, name }) => (
              <option key={tag} value={tag} lang={tag}>
                {name}
              </option>
            ))}
          </select>
        </>
      )}
      <IconButton label={t('common.close')} onClick={onClose}>
        <X size={16} aria-hidden="true" />
      </IconButton>
    </section>,
    sheet,
  );
}

/** This computer can write down what is said once it has the model for it. */
function ModelOffer(): ReactNode {
  const { t } = useTranslation();
  // Each state is also the end of a translation key, so a new one needs its own text under
  // `dictation.model`.
  const [state, setState] = useState<'offered' | 'installing' | 'failed'>('offered');
  const install = async () => {
    setState('installing');
    // Without a shell or its device engine the whole chain gives undefined, and a rejected start
    // gives null. Both count as failed, just like a pack that reports an error.
    const pack = await shellCapabilities()
      ?.aiDevice?.speechInstall.start()
      .catch(() => null);
    // Success sets nothing: the state stays 'installing' until the bar is drawn with another
    // `speech` and drops this offer. After a failure the button is still there, and pressing it
    // tries again.
    if (!pack || pack.state === 'error') setState('failed');
  };
  return (
    <>
      <p className="dct-said">{t(`dictation.model.${state}`)}</p>
      <Button look="primary" busy={state === 'installing'} onClick={() => void install()}>
        {t('dictation.install')}
      </Button>
    </>
  );
}
