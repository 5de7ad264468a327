// Somebody types "@" in a document, and chooses what Vyr is to make there.
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { frameWord } from '../../onboarding/scenes/frame-words.ts';
import { Ico, SceneWindow } from './scene-window.tsx';

const ROWS = [
  ['chart', <path key="" d="M5 20v-7M12 20V4M19 20v-11" />],
  [
    'drawImage',
    <g key="">
      <rect x="3" y="4" width="18" height="16" rx="2" />
      <circle cx="8.5" cy="9.5" r="1.6" />
      <path d="m4 18 5.5-5 4 3.5 2.5-2 4 3.5" />
    </g>,
  ],
  [
    'quiz',
    <g key="">
      <circle cx="12" cy="12" r="9" />
      <path d="m8 12.3 2.8 2.8L16 9.5" />
    </g>,
  ],
  [
    'game',
    <g key="">
      <rect x="2.5" y="7" width="19" height="11" rx="5.5" />
      <path d="M8 10.5v4M6 12.5h4M15.5 11.5h.01M18 13.5h.01" />
    </g>,
  ],
  [
    'form',
    <g key="">
      <rect x="5" y="3" width="14" height="18" rx="2" />
      <path d="M9 8h6M9 12h6M9 16h3" />
    </g>,
  ],
  ['narration', <path key="" d="M4 10v4M8 7v10M12 4v16M16 8v8M20 10.5v3" />],
] as const;

export function AboutAtScene(): ReactNode {
  const { t } = useTranslation();
  return (
    <SceneWindow title={t('about.art.docTitle')} testId="about-at-scene">
      <p dir="auto">{t('about.art.p1')}</p>
      <p className="ab-at">
        @<i className="ab-caret" />
      </p>
      <div className="ab-menu">
        <span className="ab-menu-title">{frameWord(t, 'toolDialogs.insertMenu.create')}</span>
        {ROWS.map(([key, drawing], place) => (
          <span key={key} className="ab-row" data-active={place === 0 ? '' : undefined}>
            <Ico>{drawing}</Ico>
            {frameWord(t, `toolDialogs.insertMenu.${key}`)}
            {place === 0 && <kbd>↵</kbd>}
          </span>
        ))}
      </div>
    </SceneWindow>
  );
}
