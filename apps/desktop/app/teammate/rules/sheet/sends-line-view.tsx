// What goes without asking, an arrow, and who gets it. Several who get it are unfolded.
import { ArrowRight, ChevronDown } from 'lucide-react';
import { type ReactNode, type Ref, useId, useState } from 'react';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { SendsLine } from '../lines/sends-line.ts';

export interface SendsLineViewProps {
  line: SendsLine;
  t: Translate;
  /** Under the line. */
  sub?: ReactNode;
  /** Scripts can give the line the keyboard. */
  ref?: Ref<HTMLDivElement>;
}

export function SendsLineView({ line: { what, to, note }, t, sub, ref }: SendsLineViewProps): ReactNode {
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  return (
    <div ref={ref} className="ru-line" tabIndex={ref ? -1 : undefined}>
      <p className="ru-line-words">
        <bdi>{what}</bdi>
        <ArrowRight size={14} aria-hidden="true" />
        <span className="ds-hidden-text">{t('teammate.remember.row.to')}</span>
        {to.kind === 'one' ? (
          <span className="ru-to">
            {to.personId && <UserAvatar name={to.label} size={20} decorative />}
            <bdi>{to.label}</bdi>
          </span>
        ) : (
          <button
            type="button"
            className="ru-link ru-to"
            aria-expanded={isOpen}
            aria-controls={id}
            onClick={() => setOpen(!isOpen)}
          >
            {to.label}
            <ChevronDown size={14} aria-hidden="true" />
          </button>
        )}
      </p>
      {to.kind === 'list' && (
        <ul id={id} className="ru-names" hidden={!isOpen}>
          {to.names.map((name) => (
            <li key={name}>
              <UserAvatar name={name} size={20} decorative />
              <bdi>{name}</bdi>
            </li>
          ))}
        </ul>
      )}
      {note && <p className="ru-quiet">{note}</p>}
      {sub}
    </div>
  );
}
