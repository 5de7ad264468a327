// One source: what kind of work it is, who made it, and where it is found.
import { Plus, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { type CitationSource, SOURCE_FIELDS } from './sources.ts';

const TYPES = Object.keys(SOURCE_FIELDS);

export function SourceForm(props: {
  source: CitationSource;
  onChange(source: CitationSource): void;
  children: ReactNode;
}): ReactNode {
  const { source, onChange, children } = props;
  const { t } = useTranslation();
  const type = TYPES.find((each) => each === source.type) ?? 'other';
  const set = (change: Partial<CitationSource>) => onChange({ ...source, ...change });
  const setAuthor = (at: number, change: Partial<CitationSource['authors'][number]>) =>
    set({ authors: source.authors.map((author, i) => (i === at ? { ...author, ...change } : author)) });
  return (
    <div className="tlp-fields" data-testid="source-form">
      <label>
        {t('citations.title')}
        <input
          className="ds-field"
          // biome-ignore lint/a11y/noAutofocus: the form was just asked for.
          autoFocus
          value={source.title}
          data-testid="source-title"
          onChange={(event) => set({ title: event.target.value })}
        />
      </label>
      <label>
        {t('citations.type')}
        <select className="ds-field" value={type} onChange={(event) => set({ type: event.target.value })}>
          {TYPES.map((each) => (
            <option key={each} value={each}>
              {t(`citations.type.${each}`)}
            </option>
          ))}
        </select>
      </label>
      {source.authors.map((author, at) => (
        <div key={at} className="tlp-pair">
          <input
            className="ds-field"
            placeholder={t('citations.first')}
            aria-label={t('citations.first')}
            value={author.first}
            onChange={(event) => setAuthor(at, { first: event.target.value })}
          />
          <span className="tlp-author">
            <input
              className="ds-field"
              placeholder={t('citations.last')}
              aria-label={t('citations.last')}
              value={author.last}
              data-testid="source-last"
              onChange={(event) => setAuthor(at, { last: event.target.value })}
            />
            <IconButton
              label={t('citations.removeAuthor')}
              onClick={() => set({ authors: source.authors.filter((_, i) => i !== at) })}
            >
              <X size={14} aria-hidden="true" />
            </IconButton>
          </span>
        </div>
      ))}
      <Button
        testId="add-author"
        onClick={() => set({ authors: [...source.authors, { first: '', last: '' }] })}
      >
        <Plus size={15} aria-hidden="true" />
        {t('citations.addAuthor')}
      </Button>
      <div className="tlp-pair">
        {SOURCE_FIELDS[type]!.map((field) => (
          <label key={field}>
            {t(`citations.${field}`)}
            <input
              className="ds-field"
              value={String(source[field] ?? '')}
              data-testid={`source-${field}`}
              onChange={(event) => set({ [field]: event.target.value })}
            />
          </label>
        ))}
      </div>
      {children}
    </div>
  );
}
