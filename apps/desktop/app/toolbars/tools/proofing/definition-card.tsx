// What a word of the document means.
import { type ReactNode, useRef } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { keepInPage } from '../../bar/press.ts';
import { useKeyboardInside } from '../keyboard-inside.ts';
import { ToolPanel } from '../tool-panel.tsx';
import './proof-card.css';
import type { DefinitionCard } from './proofreader.ts';

/**
 * `answer` has three states: undefined while the word is looked up, null when that failed, and
 * otherwise an object whose `entries` may be empty, which shows the word as unknown. The title is
 * the word asked for until the answer brings its own.
 */
export function DefinitionPanel({ word, answer, onClose }: DefinitionCard & { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const body = useRef<HTMLDivElement>(null);
  // The body holds no button, so the focus falls on the div itself, which needs its tabIndex of -1
  // for that. It is taken only if the last input was a key. The state is `word`, so an arriving
  // answer doesn't move the focus, but another word checks it again.
  useKeyboardInside(body, word, true);
  return (
    <ToolPanel title={answer?.word ?? word} testId="definition-panel" onClose={onClose}>
      <div ref={body} tabIndex={-1} className="prf" aria-live="polite" onMouseDown={keepInPage}>
        {answer === undefined && (
          <p className="prf-busy">
            <span className="ds-spinner" aria-hidden="true" />
            {t('docproof.looking')}
          </p>
        )}
        {answer === null && <p>{t('docproof.lookFailed')}</p>}
        {answer?.entries.length === 0 && <p>{t('docproof.unknown')}</p>}
        <ol className="prf-meanings" dir="auto">
          {answer?.entries.map(({ partOfSpeech, meaning, example }, i) => (
            <li key={i}>
              {partOfSpeech && <small>{partOfSpeech}</small>}
              {meaning}
              {example && <em>{example}</em>}
            </li>
          ))}
        </ol>
        {answer && answer.synonyms.length > 0 && (
          <p>
            <small>{t('docproof.synonyms')}</small> {answer.synonyms.join(', ')}
          </p>
        )}
      </div>
    </ToolPanel>
  );
}
