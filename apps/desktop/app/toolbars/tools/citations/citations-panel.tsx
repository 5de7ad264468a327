// The sources of the open document: cited in the text, and listed at its end.
import { BookOpen, Pencil, Quote, Search, Trash2 } from 'lucide-react';
import { type ReactNode, useCallback, useState } from 'react';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { aiCallOffered } from '../../../core/ai/ai-gate.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DocumentToolProps } from '../document-tools.tsx';
import { ToolPanel } from '../tool-panel.tsx';
import { bibliographyEntry } from './bibliography.ts';
import { SourceForm } from './source-form.tsx';
import type { CitationSource, CitationStyle } from './sources.ts';
import { useDocCitations } from './use-doc-citations.ts';

/**
 * These commands go through `page.act`, and all others through `page.send`. A new command that
 * should hand the keyboard back to the text has to be added here, or it is sent the ordinary way.
 */
const IN_THE_TEXT = new Set(['docCite', 'insertGeneratedBlock']);

/**
 * Shows one of two views: the form while a source is being edited, otherwise the list with its
 * actions. The sources and the changes to them come from `useDocCitations`, and the panel itself
 * holds only the places typed beside each source. Without the right to edit, the list stays
 * readable but loses the buttons for adding, citing, editing and removing.
 */
export function CitationsPanel({ page, message, onClose }: DocumentToolProps): ReactNode {
  const { t } = useTranslation();
  // The panel keeps the keyboard; only a citation in the text gives it back.
  const send = useCallback(
    (command: CommandName, value?: string) => {
      if (IN_THE_TEXT.has(command)) return page.act(command, value);
      // `value` is left out of the message only when it is undefined, so an empty string is still
      // sent as a value.
      return page.send('toolbar:action', value === undefined ? { command } : { command, value });
    },
    [page.send, page.act],
  );
  // `send` keeps its identity until `page.send` or `page.act` changes, so the hook can depend on
  // it without seeing a new function in each render.
  const citations = useDocCitations(page, message.citations, send);
  // `edited` switches the view: null shows the list, and a source shows the form. Passing null to
  // `edit` is how Cancel leaves the form, and both the add button and the pencil open it by
  // passing a source.
  const { sources, style, cited, edited, edit, isBusy, lookup, setLookup } = citations;
  // Keyed by the source's id, so each row has its own text and removing a row doesn't shift the
  // others. An id without an entry reads as an empty string. The state sits in the panel and not
  // in the row, so what has been typed is still there after a visit to the form, which takes the
  // list away.
  const [places, setPlaces] = useState<Record<string, string>>({});
  // Where this call isn't offered, the lookup field is missing and the form has to be filled in by
  // hand.
  const canLookUp = aiCallOffered('doc.cite-lookup');
  return (
    <ToolPanel
      title={t('citations.panel')}
      testId="citations-panel"
      state={edited ? 'one' : String(sources.length)}
      onClose={onClose}
    >
      <Segments<CitationStyle>
        name={t('citations.style')}
        options={(['apa', 'mla', 'chicago'] as const).map((id) => ({ id, label: t(`citations.style.${id}`) }))}
        chosen={style}
        onChoose={citations.setStyle}
      />
      {edited ? (
        <>
          {canLookUp && (
            <form
              className="tlp-author"
              onSubmit={(event) => {
                // Without this the browser would submit the form itself and load the page anew.
                // Because the lookup is a form, Enter in its field works like its button.
                event.preventDefault();
                void citations.fill();
              }}
            >
              <input
                className="ds-field"
                value={lookup}
                placeholder={t('citations.lookup')}
                aria-label={t('citations.lookup')}
                data-testid="source-lookup"
                onChange={(event) => setLookup(event.target.value)}
              />
              <Button type="submit" look="outline" busy={isBusy} aria-label={t('citations.fill')}>
                <Search size={15} aria-hidden="true" />
              </Button>
            </form>
          )}
          <SourceForm source={edited} onChange={edit}>
            <div className="tlp-acts">
              <Button
                look="primary"
                disabled={!edited.title.trim()}
                testId="save-source"
                onClick={citations.save}
              >
                {t('citations.save')}
              </Button>
              <Button onClick={() => edit(null)}>{t('common.cancel')}</Button>
            </div>
          </SourceForm>
        </>
      ) : (
        page.canEdit && (
          <div className="tlp-acts">
            <Button look="outline" testId="add-source" onClick={() => edit(newSource())}>
              {t('citations.add')}
            </Button>
            {sources.length > 0 && (
              <Button testId="insert-bibliography" onClick={citations.insertBibliography}>
                <BookOpen size={15} aria-hidden="true" />
                {t(citations.hasBibliography ? 'citations.updateList' : 'citations.insertList')}
              </Button>
            )}
          </div>
        )
      )}
      {!edited && sources.length === 0 && <p className="tlp-empty">{t('citations.none')}</p>}
      {!edited && (
        <ul className="tlp-rows">
          {sources.map((source) => (
            <li key={source.id} className="tlp-row" data-testid="source">
              <p>
                {bibliographyEntry(source, style).map(({ t: text, i }, at) =>
                  i ? <em key={at}>{text}</em> : text,
                )}
              </p>
              {cited.has(source.id) && <small>{t('citations.cited')}</small>}
              {page.canEdit && (
                <div className="tlp-acts">
                  <input
                    className="ds-field tlp-place"
                    value={places[source.id] ?? ''}
                    placeholder={t('citations.place')}
                    aria-label={t('citations.place')}
                    onChange={(event) => setPlaces({ ...places, [source.id]: event.target.value })}
                  />
                  <Button
                    look="outline"
                    testId="cite"
                    onClick={() => citations.cite(source, places[source.id] ?? '')}
                  >
                    <Quote size={14} aria-hidden="true" />
                    {t('citations.cite')}
                  </Button>
                  <IconButton label={t('citations.edit')} onClick={() => edit(source)}>
                    <Pencil size={15} aria-hidden="true" />
                  </IconButton>
                  <IconButton label={t('citations.remove')} onClick={() => citations.remove(source.id)}>
                    <Trash2 size={15} aria-hidden="true" />
                  </IconButton>
                </div>
              )}
            </li>
          ))}
        </ul>
      )}
    </ToolPanel>
  );
}

/**
 * The id is an 's' and the first eight hex digits of a random UUID, nine characters in all, and it
 * begins with a letter whatever the digits are. It links the source to its place text and to its
 * entry in the bibliography's HTML. The empty title keeps the save button disabled until something
 * other than spaces is typed. The one blank author gives the form a row to start with, and
 * `authorsOf` drops it from the entry if it stays blank.
 */
function newSource(): CitationSource {
  return {
    id: `s${crypto.randomUUID().slice(0, 8)}`,
    title: '',
    type: 'book',
    authors: [{ first: '', last: '' }],
  };
}
