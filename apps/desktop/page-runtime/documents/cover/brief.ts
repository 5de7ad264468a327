/** The dialog in which somebody says what a drawn cover should show. */
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { tkField, tkInput } from '../../core/tool-kit/tool-fields.ts';
import { openToolSheet } from '../../core/tool-kit/tool-sheet.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';

/** Why the last drawing did not come. */
export type BriefProblem = 'failed' | 'veto';

export function openCoverBrief(options: {
  brief: string;
  problem?: BriefProblem | undefined;
  draw(brief: string): void;
  closed(): void;
}): void {
  defineToolCss(
    'doc-cover-brief',
    '.dcb-problem { display: block; margin: 8px 0 0; color: var(--ds-danger); }',
  );
  const words = tkInput({ value: options.brief, spellcheck: true });
  const { problem } = options;
  // The paragraph is built either way but joins the body only when there is a problem. Its alert
  // role has screen readers announce the reason.
  const why = h(
    'p',
    'dcb-problem',
    problem && tr(`toolDialogs.docCover.brief${problem === 'veto' ? 'Veto' : 'Failed'}`),
  );
  why.setAttribute('role', 'alert');
  // An empty or blank brief keeps the dialog open. Otherwise the sheet closes before the brief is
  // handed on, so the caller starts drawing with the dialog gone. The sheet constant is assigned
  // further down, which works because this runs only on a key or a click.
  const draw = () => {
    const brief = words.input.value.trim();
    if (!brief) return;
    sheet.close();
    options.draw(brief);
  };
  words.input.addEventListener('keydown', (event) => {
    // While an input method is composing, Enter confirms the characters and must not send the
    // brief.
    if (event.key === 'Enter' && !event.isComposing) draw();
  });
  const sheet = openToolSheet({
    overlay: 'doc-cover-brief',
    title: tr('toolDialogs.docCover.draw'),
    closeLabel: tr('toolDialogs.docCover.cancel'),
    body: [tkField({ label: tr('toolDialogs.docCover.brief'), control: words.el }), ...(problem ? [why] : [])],
    foot: [
      tkButton({ label: tr('toolDialogs.docCover.cancel'), onClick: () => sheet.close() }),
      tkButton({ kind: 'primary', label: tr('toolDialogs.docCover.draw'), onClick: draw }),
    ],
    onClose: options.closed,
  });
}
