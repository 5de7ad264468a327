// The line on which "@" and a word are typed, with the menu that follows them.
import {
  ChartColumn,
  CircleHelp,
  Clapperboard,
  FileSignature,
  Gamepad2,
  Image,
  type LucideIcon,
  ScrollText,
  Table,
} from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { atRows, STAGE_AT_ROWS } from '../at-rows.ts';
import { insertMenuWord } from '../insert-menu-word.ts';
import type { StageState } from '../steps.ts';
import { useStageUi } from './stage-ui.ts';

/**
 * Draws the line being typed and, once something has been typed, a menu of the rows that match it.
 * The text comes from the stage's state and the language from the context around the view.
 * `atRows` gives the matching keys, and the shared row list turns them into rows with sections.
 * Each row then takes its icon from this table and its words from `insertMenuWord`.
 */
const ICONS: Readonly<Record<string, LucideIcon>> = {
  chart: ChartColumn,
  drawImage: Image,
  quiz: CircleHelp,
  game: Gamepad2,
  form: ScrollText,
  explainer: Clapperboard,
  'menus.table': Table,
  'menus.signatureLine': FileSignature,
};

export function AtLine({ t, st }: { t: Translate; st: StageState }): ReactNode {
  // Called before the early return, because React needs the same hooks in the same order on each
  // render.
  const { lang } = useStageUi();
  if (!st.at) return null;
  const found = atRows(st.atQ, lang.label);
  // Filtering the full list keeps its order, whatever order `atRows` answers in, and brings the
  // section along with the key.
  const rows = STAGE_AT_ROWS.filter(({ key }) => found.includes(key));
  return (
    <div className="stg-at" data-make={st.at.make}>
      <p>
        {st.atQ}
        <i className="stg-caret" />
      </p>
      {st.atQ !== '' && (
        <div className="stg-menu" data-testid="home-stage-at-menu">
          {rows.map(({ key, section }, index) => {
            // A row key without an icon in the table would make React throw here, so a new row
            // needs an entry there too.
            const Icon = ICONS[key]!;
            // A section's heading stands where the section differs from the row before. The first
            // row is compared with undefined and so gets one as well.
            return (
              <Fragment key={key}>
                {section !== rows[index - 1]?.section && <small>{insertMenuWord(t, section)}</small>}
                <span data-active={index === 0 || undefined}>
                  <Icon size={19} strokeWidth={1.8} aria-hidden="true" />
                  {insertMenuWord(t, key)}
                  {index === 0 && <kbd>↵</kbd>}
                </span>
              </Fragment>
            );
          })}
        </div>
      )}
    </div>
  );
}
