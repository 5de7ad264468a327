// The small parts of the version history.

import { ChevronDown, ChevronUp, History, Search } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { StatusPill as Pill } from '../../core/kit/figures/status-pill.tsx';
import type { Translate } from '../../core/words/translate.ts';

/** What a page's thumbnail is drawn at before it is made small. */
export const PAGE_W = 1024;
export const PAGE_H = 768;
const THUMB_SCALE = 0.19;

interface ChoiceProps {
  label: string;
  isChosen: boolean;
  onChoose(): void;
}

export function ScopeChip({ label, isChosen, onChoose }: ChoiceProps): ReactNode {
  return (
    <Chip small isChosen={isChosen} title={label} onClick={onChoose}>
      {label}
    </Chip>
  );
}

/** Without a width it fills its row. */
export function SearchInput(props: {
  value: string;
  placeholder: string;
  width?: number;
  onChange(text: string): void;
}): ReactNode {
  const { value, placeholder, width, onChange } = props;
  return (
    <label className="vh-search" style={{ width: width ?? '100%' }}>
      <Search size={15} aria-hidden="true" />
      <input
        type="search"
        value={value}
        placeholder={placeholder}
        aria-label={placeholder}
        onChange={(event) => onChange(event.target.value)}
      />
    </label>
  );
}

export function VersionBadge({ label }: { label: string }): ReactNode {
  return <span className="vh-badge">{label}</span>;
}

export function EmptyState(props: { title: string; body?: string }): ReactNode {
  return (
    <EmptyNote icon={<History size={28} aria-hidden="true" />} title={props.title}>
      {props.body}
    </EmptyNote>
  );
}

/** `colour` has six hexadecimal digits. */
export function LegendDot({ colour, label }: { colour: string; label: string }): ReactNode {
  return (
    <span className="vh-legend">
      <i style={{ borderColor: colour, background: `${colour}1F` }} />
      {label}
    </span>
  );
}

export function StepButton(props: { isUp?: boolean; label: string; onClick(): void }): ReactNode {
  const Icon = props.isUp ? ChevronUp : ChevronDown;
  return (
    <IconButton label={props.label} onClick={props.onClick}>
      <Icon size={16} />
    </IconButton>
  );
}

export function StatusPill({ status, t }: { status: string; t: Translate }): ReactNode {
  const known = status === 'added' || status === 'removed' ? status : 'modified';
  return (
    <Pill className="vh-status" tone={STATUS_TONES[known]}>
      {t(STATUS_TEXTS[known])}
    </Pill>
  );
}

const STATUS_TONES = { added: 'good', modified: undefined, removed: 'danger' } as const;
const STATUS_TEXTS = {
  added: 'versionHistory.statusAdded',
  modified: 'versionHistory.statusModified',
  removed: 'versionHistory.statusRemoved',
};

export function Thumb({ html, label }: { html: string | null; label: string }): ReactNode {
  const size: CSSProperties = { width: PAGE_W * THUMB_SCALE, height: PAGE_H * THUMB_SCALE };
  return (
    <figure className="vh-thumb">
      <div style={size}>
        {html === null ? (
          '—'
        ) : (
          <iframe
            title={label}
            srcDoc={html}
            sandbox="allow-same-origin"
            tabIndex={-1}
            aria-hidden="true"
            style={{ width: PAGE_W, height: PAGE_H, transform: `scale(${THUMB_SCALE})` }}
          />
        )}
      </div>
      <figcaption>{label}</figcaption>
    </figure>
  );
}
