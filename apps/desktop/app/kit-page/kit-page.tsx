// Every piece of the kit in every state, in light and in dark, side by side. Shown at /__kit while working on the
// program, so that a new piece can be held against its neighbours.
import { type ReactNode, useEffect } from 'react';
import { LanguageList } from '../core/kit/controls/language-list.tsx';
import { BrandWordmark } from '../core/kit/marks/wordmark.tsx';
import { NoticeHost } from '../core/kit/notices/notice-host.tsx';
import { I18nProvider } from '../core/words/provider.tsx';
import { AdminCharts } from './admin-charts.tsx';
import { AdminPieces } from './admin-pieces.tsx';
import { AsksPieces } from './asks-pieces.tsx';
import { BoxPieces } from './box-pieces.tsx';
import { ChatTextPieces } from './chat-text-pieces.tsx';
import { ControlPieces } from './control-pieces.tsx';
import { CreatePieces } from './create-pieces.tsx';
import { DataPieces, RowPieces } from './data-pieces.tsx';
import { FacePieces } from './face-pieces.tsx';
import { FigurePieces } from './figure-pieces.tsx';
import { FirstRunPieces } from './first-run-pieces.tsx';
import './kit-page.css';
import { InvitePieces } from './invite-pieces.tsx';
import { KelvoraPieces } from './kelvora-pieces.tsx';
import { MarkPieces } from './mark-pieces.tsx';
import { NoticePieces } from './notice-pieces.tsx';
import { PartnerPieces } from './partner-pieces.tsx';
import { RulePieces } from './rule-pieces.tsx';
import { ScenePieces } from './scene-pieces.tsx';
import { SettingsPieces } from './settings-pieces.tsx';
import { SheetPieces } from './sheet-pieces.tsx';
import { ShowcasePieces } from './showcase-pieces.tsx';
import { showStates } from './shown-states.ts';
import { StagePieces } from './stage-pieces.tsx';
import { SignInPiece, StartPieces } from './start-pieces.tsx';
import { StreamPieces } from './stream-pieces.tsx';
import { SummonPieces } from './summon-pieces.tsx';
import { ThreadPieces } from './thread-pieces.tsx';
import { ToolbarPieces } from './toolbar-pieces.tsx';
import { VideoPieces } from './video-pieces.tsx';

/**
 * Sections show in this order. A title is at once heading, aria-label, React key and the front of
 * a test id such as "Controls light", so no two may be the same. The second entry is the component
 * and not an element, because KitPage mounts it twice.
 */
const SECTIONS: [title: string, Pieces: () => ReactNode][] = [
  ['Controls', ControlPieces],
  ['Marks, people and type', MarkPieces],
  ['The face of Vyr', FacePieces],
  ['Figures and empty places', FigurePieces],
  ['Screens of figures', DataPieces],
  ['Rows and tables', RowPieces],
  ['Bars and their tools', ToolbarPieces],
  ['Dialogs and notices', NoticePieces],
  ['While something is made', StreamPieces],
  ['Where it goes', CreatePieces],
  ['What Vyr says', ChatTextPieces],
  ['Asks', AsksPieces],
  ['Threads', ThreadPieces],
  ['Settings', SettingsPieces],
  ['Finding one’s own files', SummonPieces],
  ['Rules', RulePieces],
  ['Box', BoxPieces],
  ['The teammate’s first run', FirstRunPieces],
  ['Inviting people', InvitePieces],
  ['Partners', PartnerPieces],
  ['The admin console', AdminPieces],
  ['The admin console: charts', AdminCharts],
  ['The admin console: sheets of figures', SheetPieces],
  ['The analysis console', KelvoraPieces],
  ['A film of your files', VideoPieces],
  ['Animated scenes', ScenePieces],
  ['The picture of the app on the public pages', StagePieces],
  ['Pictures for visitors', ShowcasePieces],
  ['Sign-in', SignInPiece],
  ['The start', StartPieces],
];

/**
 * Mounts each section's pieces once per theme, so the thirty sections make sixty panes. The two
 * copies share no React state: what is opened in the light pane stays shut in the dark one. A pane
 * sets its theme by color-scheme alone, so a piece follows it only where its colours depend on
 * that property.
 */
export function KitPage(): ReactNode {
  // Runs once, after the first mount. React runs the effects of children before those of their
  // parent, so by then the pieces of all sections are in the document and their own first effects
  // have run. Anything that needs the finished page belongs here and not in the render.
  useEffect(showStates, []);
  // The provider goes round everything: the language list in the head and the pieces that call
  // useTranslation have to share it, or a choice in the head wouldn't reach them. NoticeHost
  // stands once, beside the sections, since notices are raised by plain function calls from any
  // pane; one inside each pane would mean sixty hosts. It therefore also lies outside the panes'
  // color-scheme.
  return (
    <I18nProvider>
      <header className="kit-head">
        <BrandWordmark homeHref="/" />
        <h1>The kit</h1>
        <LanguageList />
      </header>
      <main className="kit-page">
        {SECTIONS.map(([title, Pieces]) => (
          <section key={title} className="kit-section" aria-label={title}>
            <h2>{title}</h2>
            {(['light', 'dark'] as const).map((theme) => (
              <div
                key={theme}
                className="kit-pane"
                style={{ colorScheme: theme }}
                data-testid={`${title} ${theme}`}
              >
                <Pieces />
              </div>
            ))}
          </section>
        ))}
      </main>
      <NoticeHost />
    </I18nProvider>
  );
}
