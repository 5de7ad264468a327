// An open page, with what is done on it and around it.
import { Check } from 'lucide-react';
import type { CSSProperties, ReactNode, RefObject } from 'react';
import { type DocTheme, docThemeById, docThemes } from '#shared/documents/doc-themes.ts';
import { AgentMark } from '../../../chat/face/agent-mark.tsx';
import { QrCodeSvg } from '../../../core/kit/figures/qr-code.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { StageDemo, StageState } from '../steps.ts';
import { AtLine } from '../view/at-line.tsx';
import { BlockView } from '../view/block-view.tsx';
import { Ink } from '../view/signature-block.tsx';
import { Rail, ShareControl, TopBar } from './bars.tsx';

/**
 * Draws an open page with its bar, its rail and what floats over it, all from one stage state.
 * EditorScene picks the blocks shown so far and stacks them in a column; Ask is the prompt field,
 * and Beside holds the panels, dialogs and notices. The window owns `flow` and `scroll`: it
 * measures the drawn column through the ref, works out how far to move it and passes that back.
 * The ref must therefore stay on the element that is moved.
 */
export interface EditorSceneProps {
  t: Translate;
  st: StageState;
  demo: StageDemo;
  /** What moves as the page is scrolled, and how far it has been. */
  flow: RefObject<HTMLDivElement | null>;
  /**
   * In the window's own pixels, before it is scaled, and 0 at the top. It is negated to push the
   * column up: 120 becomes translateY(-120px).
   */
  scroll: number;
}

export function EditorScene({ t, st, demo, flow, scroll }: EditorSceneProps): ReactNode {
  // The order is that of `shown`, not of the demo's blocks. An id without a block yields an empty
  // array, which flatMap drops: 'a', 'x', 'b' with no block 'x' leaves a and b.
  const blocks = st.shown.flatMap((id) => demo.blocks.find((block) => block.id === id) ?? []);
  const title = blocks.find(({ kind }) => kind === 'title');
  // Read from the state, so the crumb follows the title as the state changes it. While it is empty
  // the crumb is left out, so that no chevron leads to nothing.
  const name = title ? (st.text[title.id] ?? '') : '';
  // Without a theme the desk sets no colour variables of its own, and whatever it inherits
  // applies.
  const theme = docThemeById(st.theme);
  return (
    <>
      <TopBar t={t} crumbs={name ? [t('nav.files'), name] : [t('nav.files')]} saved>
        {st.published && <small className="stg-live">{t('editorBar.live')}</small>}
        <ShareControl t={t} isOpen={st.respMenu} />
      </TopBar>
      <Rail t={t} place="files" under />
      <div className="stg-desk" style={theme ? colours(theme) : undefined}>
        <div ref={flow} className="stg-flow" style={{ transform: `translateY(${-scroll}px)` }}>
          <div className="stg-paper">
            {blocks.map((block) => (
              <div key={block.id}>
                <BlockView t={t} b={block} st={st} demo={demo} />
                {st.at && st.caret === block.id && <AtLine t={t} st={st} />}
              </div>
            ))}
          </div>
        </div>
        {!st.at && <Ask t={t} st={st} />}
      </div>
      <Beside t={t} st={st} demo={demo} />
    </>
  );
}

/** The field in which something is asked about the page. */
function Ask({ t, st }: { t: Translate; st: StageState }): ReactNode {
  // The field counts as used once the pointer is sent to it or a draft stands in it. After
  // sending, the draft stays but loses its caret, and the mark starts writing. EditorScene leaves
  // the field out while `at` is set, when AtLine is drawn under the caret's block instead.
  return (
    <p className="stg-box" data-at="box" data-used={st.boxDraft !== '' || st.cursor === 'box' || undefined}>
      <AgentMark size={24} activity={st.boxSent ? 'writing' : 'idle'} />
      {st.boxDraft || <small>{t('pagePrompt.short')}</small>}
      {st.boxDraft && !st.boxSent && <i className="stg-caret" />}
    </p>
  );
}

function Beside({ t, st, demo }: Omit<EditorSceneProps, 'flow' | 'scroll'>): ReactNode {
  // Looked up in the whole demo rather than among the shown blocks, so the dialog does not depend
  // on what is on the page yet. `signSheet` is the index of a role, and 0 is the first one, which
  // is why it is compared with null and not tested for truth.
  const signatures = demo.blocks.find((block) => block.kind === 'signatures');
  // Each piece hangs on its own field of the state, so several can show at once. `applied` counts
  // issues from the top: with 1, the first has a check and the second still offers to replace.
  return (
    <>
      {st.design && (
        <div className="stg-card stg-themes">
          {docThemes().map((theme) => (
            <span
              key={theme.id}
              data-at={`theme:${theme.id}`}
              data-on={st.themeOpt === theme.id || undefined}
              style={{ background: theme.paper, color: theme.heading }}
            >
              Aa
            </span>
          ))}
        </div>
      )}
      {st.sheet && (
        <div className="stg-card stg-findings">
          <b>{t('pageIntel.group.issues')}</b>
          {st.issues.map((issue, at) => (
            <p key={issue}>
              {issue}
              <span className="stg-button" data-at="apply">
                {at < st.applied ? <Check size={18} aria-hidden="true" /> : t('pageIntel.apply.replace')}
              </span>
            </p>
          ))}
        </div>
      )}
      {st.signSheet !== null && signatures && (
        <div className="stg-veil">
          <div className="stg-dialog">
            <b>{t('signature.signAs', { role: signatures.roles[st.signSheet] })}</b>
            <span className="stg-pad">
              <Ink line={st.signSheet} />
            </span>
            <span className="stg-button" data-at="sign-go">
              {t('signature.sign')}
            </span>
          </div>
        </div>
      )}
      {st.sigCheck !== null && <p className="stg-notice">{t('signature.verdict.sameWords')}</p>}
      {st.qr && (
        <div className="stg-card stg-qr">
          <QrCodeSvg value={location.origin} size={150} label="" />
        </div>
      )}
      {st.notice && (
        <p className="stg-notice">
          {st.notice}
          {st.noticeLang && <b>{st.noticeLang}</b>}
          {demo.langs?.map(({ lang }) => (
            <kbd key={lang}>{lang}</kbd>
          ))}
        </p>
      )}
    </>
  );
}

/**
 * Hands the theme down as CSS variables, so what lies inside the desk can use it without a prop.
 * The pen colour is not taken from the theme but chosen by `dark`: a light blue for dark themes, a
 * deep blue for the others. The cast is needed because CSSProperties does not know names that
 * begin with two dashes.
 */
function colours({ paper, mat, ink, muted, heading, rule, soft, dark }: DocTheme): CSSProperties {
  return {
    '--stg-paper': paper,
    '--stg-mat': mat,
    '--stg-ink': ink,
    '--stg-muted': muted,
    '--stg-pen': dark ? '#a8c0ff' : '#1f3f8f',
    '--stg-heading': heading,
    '--stg-rule': rule,
    '--stg-soft': soft,
  } as CSSProperties;
}
