// Three still pictures of the app: Vyr goes on writing, a part is changed by a request, and the page is open in a browser.
import { ArrowUp } from 'lucide-react';
import type { ReactNode } from 'react';
import { AgentGlyph } from '../../core/kit/marks/agent-glyph.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { frameWord } from '../../onboarding/scenes/frame-words.ts';
import { SceneWindow, TabGlyph } from './scene-window.tsx';

export function AboutHeroScene(): ReactNode {
  const { t } = useTranslation();
  return (
    <SceneWindow title={t('about.art.docTitle')}>
      <p className="ab-title" dir="auto">
        {t('about.art.docTitle')}
      </p>
      <p dir="auto">{t('about.art.p1')}</p>
      <p dir="auto">{t('about.art.long')}</p>
      <p dir="auto">
        {t('about.art.begun')}
        <i className="ab-caret" />
        <span className="ab-ghost"> {t('about.art.ghost')}</span>
        <kbd className="ab-tab">
          <TabGlyph />
          {frameWord(t, 'toolDialogs.autocomplete.tab')}
        </kbd>
      </p>
    </SceneWindow>
  );
}

export function AboutChangeScene(): ReactNode {
  const { t } = useTranslation();
  return (
    <SceneWindow title={t('about.art.docTitle')}>
      <p dir="auto">{t('about.art.p1')}</p>
      <p className="ab-chosen" dir="auto">
        {t('about.art.long')}
      </p>
      <p dir="auto">{t('about.art.p2')}</p>
      <div className="ab-ask">
        <AgentGlyph size={20} />
        <span dir="auto">
          {t('pageChange.part.1')}
          <i className="ab-caret" />
        </span>
        <b>
          <ArrowUp size={14} aria-hidden="true" />
        </b>
      </div>
    </SceneWindow>
  );
}

export function AboutOutcomeScene(): ReactNode {
  const { t } = useTranslation();
  return (
    <SceneWindow title={<span className="ab-address">{t('about.art.file')}</span>}>
      <div className="ab-banner">
        <p className="ab-title" dir="auto">
          {t('about.art.docTitle')}
        </p>
      </div>
      <p dir="auto">{t('about.art.p1')}</p>
      <p dir="auto">{t('about.art.p2')}</p>
      <div className="ab-form">
        <span dir="auto">{t('about.art.question')}</span>
        {t('about.art.answers')
          .split('|')
          .map((answer, place) => (
            <span key={answer} className="ab-answer" dir="auto" data-chosen={place === 0 ? '' : undefined}>
              {answer}
            </span>
          ))}
      </div>
    </SceneWindow>
  );
}
