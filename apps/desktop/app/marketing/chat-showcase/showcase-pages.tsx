// The pages that the showcase's chat makes. All of a page is there from the start, and shows part by part as it is built.
import { Check, FileText } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import type { ShowcaseExample } from './examples.ts';
import './showcase-pages.css';

export interface ShowcasePageProps {
  t: Translate;
  /** How far it is built, from 0 to 3. */
  level: number;
  /** The pointer has tried it. */
  used: boolean;
  /** Gets what the pointer aims at. */
  targetRef?: Ref<HTMLDivElement>;
}

const PAGES: Record<ShowcaseExample['key'], (props: ShowcasePageProps) => ReactNode> = {
  signup: SignupPage,
  quiz: QuizPage,
};

export function PageFrame({ ex, ...page }: ShowcasePageProps & { ex: ShowcaseExample['key'] }): ReactNode {
  const Page = PAGES[ex];
  return (
    <div className="sp-frame">
      <div className="sp-bar">
        <FileText size={15} aria-hidden="true" />
        <span dir="auto">{page.t(`feed.chat.ex.${ex}.name`)}</span>
      </div>
      <Page {...page} />
    </div>
  );
}

export function QuizPage({ t, level, used, targetRef }: ShowcasePageProps): ReactNode {
  const [isBegun, hasCard, isWhole] = [1, 2, 3].map((from) => mark(level >= from));
  return (
    <div className="sp-page" data-page="quiz">
      <p className="sp-part sp-meta" dir="auto" data-on={isBegun}>
        {t('feed.chat.ex.quiz.meta')}
      </p>
      <p className="sp-part sp-title" dir="auto" data-on={isBegun}>
        {t('feed.chat.ex.quiz.name')}
      </p>
      <div className="sp-part sp-card" data-on={hasCard}>
        <span className="sp-count" dir="ltr">
          1 / 10
        </span>
        <p className="sp-question" dir="auto">
          {t('feed.chat.ex.quiz.q')}
        </p>
        {t('feed.chat.ex.quiz.options')
          .split('|')
          .map((option, place) => (
            <div
              key={option}
              ref={place === 0 ? targetRef : undefined}
              className="sp-option"
              dir="auto"
              data-chosen={mark(used && place === 0)}
            >
              {option}
            </div>
          ))}
        <div className="sp-part sp-foot" data-on={isWhole}>
          <span className="sp-pill" dir="auto">
            {t('feed.chat.ex.quiz.check')}
          </span>
          <span className="sp-right" dir="auto" data-on={mark(used)}>
            <Check size={15} aria-hidden="true" />
            {t('feed.chat.ex.quiz.correct')}
          </span>
        </div>
      </div>
    </div>
  );
}

export function SignupPage({ t, level, used, targetRef }: ShowcasePageProps): ReactNode {
  const [isBegun, hasForm, isWhole] = [1, 2, 3].map((from) => mark(level >= from));
  return (
    <div className="sp-page" data-page="signup">
      <p className="sp-part sp-title" dir="auto" data-on={isBegun}>
        {t('feed.chat.ex.signup.name')}
      </p>
      <p className="sp-part sp-lede" dir="auto" data-on={isBegun}>
        {t('feed.chat.ex.signup.lede')}
      </p>
      <div className="sp-part sp-form" data-on={hasForm}>
        {t('feed.chat.ex.signup.fields')
          .split('|')
          .map((field, place) => (
            <div key={field} className="sp-field">
              <span dir="auto">{field}</span>
              <div
                ref={place === 0 ? targetRef : undefined}
                className="sp-input"
                data-on={mark(used && place === 0)}
              >
                {used && place === 0 && (
                  <span dir="auto">
                    {t('feed.chat.ex.signup.typed')}
                    <i className="sp-caret" />
                  </span>
                )}
              </div>
            </div>
          ))}
      </div>
      <span className="sp-part sp-pill" dir="auto" data-on={isWhole}>
        {t('feed.chat.ex.signup.button')}
      </span>
    </div>
  );
}

/** Style sheets look for the attribute alone. */
function mark(isOn: boolean): '' | undefined {
  return isOn ? '' : undefined;
}
