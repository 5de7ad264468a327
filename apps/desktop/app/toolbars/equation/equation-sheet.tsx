// The sheet in which an equation is written in TeX, with the equation as it will stand in the page.
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { stripTexDelimiters } from '#shared/math/tex-spans.ts';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { QuietGhost, QuietPrimary, QuietSheet } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { sendOnEnter } from '../../core/kit/request/request-field.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import type { EquationEditorRequest } from './equation-request.ts';
import { insertSnippet, SNIPPETS, shownSnippet } from './snippets.ts';
import './equation-sheet.css';

export interface EquationSheetProps {
  t: Translate;
  request: EquationEditorRequest;
  onCancel(): void;
  onSubmit(tex: string): void;
}

/**
 * Keeps the text just as it was typed and derives the rest on each render: tex, without its
 * delimiters, feeds the preview, the check for emptiness and what is submitted. The field takes
 * request.tex only when the sheet is mounted, so the host must change the key to begin with
 * another equation.
 */
export function EquationSheet({ t, request, onCancel, onSubmit }: EquationSheetProps): ReactNode {
  const [typed, setTyped] = useState(request.tex);
  // Copied formulas often bring their dollar signs along.
  const { tex } = stripTexDelimiters(typed);
  const field = useRef<HTMLTextAreaElement>(null);
  const fieldId = useId();
  const draw = useFormulas();
  useKeyboardReturn();
  // The raw text is compared, so dollar signs that were added count as a change too.
  useAskBeforeLeaving(typed !== request.tex);
  // Who changes an equation goes on at its end.
  useEffect(() => {
    const end = field.current!.value.length;
    field.current!.setSelectionRange(end, end);
  }, []);
  const isEdit = request.mode === 'edit';
  // Holds back the button and the Enter key alike.
  const isEmpty = !tex;

  const add = (snippet: string) => {
    // The textarea keeps its selection while a button has the focus, so the snippet lands where
    // the person last was. Without a field it goes to the end.
    const { selectionStart = typed.length, selectionEnd = typed.length } = field.current ?? {};
    const next = insertSnippet(typed, selectionStart, selectionEnd, snippet);
    // Whoever types on at once writes behind it.
    flushSync(() => setTyped(next.tex));
    // The new text must already stand in the field here. In the old, shorter text the caret would
    // be cut back to its end, and a later write by React could move it.
    field.current?.focus();
    field.current?.setSelectionRange(next.caret, next.caret);
  };
  return (
    <QuietSheet
      title={t(isEdit ? 'equation.edit' : 'equation.insert')}
      subtitle={t('equation.lede')}
      width={620}
      onClose={onCancel}
      testId="equation-sheet"
      footer={
        <>
          <QuietGhost onClick={onCancel}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary disabled={isEmpty} onClick={() => onSubmit(tex)}>
            {t(isEdit ? 'equation.change' : 'equation.put')}
          </QuietPrimary>
        </>
      }
    >
      <Formula className="eqs-preview" drawn={isEmpty ? '' : draw(tex, request.display === 'block')}>
        {t('equation.empty')}
      </Formula>
      <label className="eqs-label" htmlFor={fieldId}>
        {t('equation.tex')}
      </label>
      <textarea
        ref={field}
        id={fieldId}
        className="ds-field eqs-field"
        data-autofocus=""
        data-testid="equation-tex"
        dir="ltr"
        rows={2}
        spellCheck={false}
        autoCapitalize="off"
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={sendOnEnter(() => isEmpty || onSubmit(tex))}
      />
      <div className="eqs-snippets">
        {SNIPPETS.map(({ name, snippets }) => (
          <section key={name} aria-label={t(`equation.group.${name}`)}>
            <h3>{t(`equation.group.${name}`)}</h3>
            <div data-group={name}>
              {snippets.map((snippet) => (
                <button
                  key={snippet}
                  type="button"
                  title={snippet.trim()}
                  aria-label={snippet.trim()}
                  onClick={() => add(snippet)}
                >
                  <Formula drawn={draw(shownSnippet(snippet), false)} />
                </button>
              ))}
            </div>
          </section>
        ))}
      </div>
    </QuietSheet>
  );
}

/** The words stand there until there is something to draw. */
function Formula(props: { drawn: string; className?: string; children?: string }): ReactNode {
  // Nothing drawn means either an empty field or a converter that hasn't arrived. Snippet buttons
  // pass no words and stay blank until then, but keep their labels.
  const { drawn, className, children } = props;
  if (!drawn) return <span className={className}>{children}</span>;
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the converter's own MathML, in which the person's TeX is text.
  return <span className={className} dir="ltr" dangerouslySetInnerHTML={{ __html: drawn }} />;
}

type Draw = (tex: string, display: boolean) => string;

/** The converter is large and comes a little later than the sheet. */
function useFormulas(): Draw {
  // useState calls a function it is given, so the outer arrow only delivers the first value: a
  // converter that draws nothing.
  const [draw, setDraw] = useState<Draw>(() => () => '');
  useEffect(() => {
    // Keeps an import that finishes after the sheet has closed from setting its state.
    let isHere = true;
    // The setter also calls a function it is given, hence the arrow around the arrow. Setting it
    // renders the sheet again, which fills the preview and the snippet buttons together.
    void import('#shared/math/tex-to-mathml.ts').then(
      ({ texToMathML }) =>
        isHere && setDraw(() => (tex: string, display: boolean) => texToMathML(tex, { display })),
    );
    return () => {
      isHere = false;
    };
  }, []);
  return draw;
}
