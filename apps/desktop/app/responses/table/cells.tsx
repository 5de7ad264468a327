// One answer in the table, by what its column holds. Whatever it is, it is drawn as a text: no markup in it counts.
import { type ReactNode, useState } from 'react';
import { shapeValue, toText } from '#shared/responses/answer-values.ts';
import { formatDate, formatDateTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { fileRef, linkOf, pictureOf } from './safe-links.ts';
import './table.css';

/** The rest is shown when the person asks for it. */
const SHOWN = 300;
const MOST_ITEMS = 30;
const DAY = /^\d{4}-\d\d-\d\d$/;
const COLOUR = /^#[\da-f]{3,8}$/i;
const SCHEMES: Partial<Record<string, string>> = { email: 'mailto:', tel: 'tel:' };

export function Cell({ value, renderType }: { value: unknown; renderType: string }): ReactNode {
  const { t, locale } = useTranslation();
  const yesNo = [t('answers.yes'), t('answers.no')] as const;
  const file = fileRef(value) ?? (typeof value === 'string' && /^data:/i.test(value) ? { url: value } : null);
  if (file) return <FileCell {...file} />;
  if (renderType === 'date' && typeof value === 'string' && DAY.test(value.trim()))
    return formatDate(`${value.trim()}T00:00`, locale);
  if (renderType === 'color' && typeof value === 'string' && COLOUR.test(value.trim()))
    return (
      <span className="at-cell">
        <i className="at-swatch" style={{ background: value.trim() }} />
        {value.trim()}
      </span>
    );
  const shaped = shapeValue(value, { locale, yesNo });
  switch (shaped.kind) {
    case 'empty':
      return <span className="at-none">–</span>;
    case 'bool':
      return yesNo[shaped.value ? 0 : 1];
    case 'datetime':
      return formatDateTime(shaped.ms, locale);
    case 'list':
      return (
        <ul className="at-list">
          {shaped.items.slice(0, MOST_ITEMS).map((item, at) => (
            <li key={at}>
              <LongText text={item} />
            </li>
          ))}
        </ul>
      );
    case 'record':
      return <LongText text={shaped.full} />;
    case 'number':
      return shaped.text;
    case 'id':
      return <span title={shaped.text}>{shaped.short}</span>;
    default: {
      const text = toText(value);
      const link = linkOf((SCHEMES[renderType] ?? '') + text.trim());
      const isLink = renderType === 'url' || renderType in SCHEMES;
      return isLink && link ? <Link to={link} text={text} /> : <LongText text={text} />;
    }
  }
}

function FileCell({ url = '', name }: { url?: string; name?: string }): ReactNode {
  const { t } = useTranslation();
  const label = name || t('answers.file');
  const picture = pictureOf(url);
  if (picture) return <img src={picture} alt={label} />;
  const link = linkOf(url);
  return link ? <Link to={link} text={label} /> : <LongText text={label} />;
}

function Link({ to, text }: { to: string; text: string }): ReactNode {
  return (
    <span className="at-cell">
      <a href={to} target="_blank" rel="noopener noreferrer nofollow" title={to.slice(0, SHOWN)}>
        {text.slice(0, SHOWN)}
      </a>
    </span>
  );
}

function LongText({ text }: { text: string }): ReactNode {
  const { t } = useTranslation();
  const [isWhole, setWhole] = useState(false);
  if (text.length <= SHOWN || isWhole)
    return (
      <span className="at-cell" dir="auto">
        {text}
      </span>
    );
  return (
    <span className="at-cell" dir="auto">
      {text.slice(0, SHOWN).toWellFormed()}…{' '}
      <button type="button" onClick={() => setWhole(true)}>
        {t('answers.showAll')}
      </button>
    </span>
  );
}
