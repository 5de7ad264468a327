// What the request is to become, as a chip in the composer.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { KIND_ICON } from '../../core/kinds/kind-tiles.tsx';
import { type CreateKindKey, KIND_TONE, kindLabelKey } from '../../core/kinds/kinds.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export interface KindTagProps {
  type: CreateKindKey;
  onClear(): void;
  disabled?: boolean;
  /** Within the field, and not on its own. */
  embedded?: boolean;
}

/** The chip's icon. */
export const TYPE_STYLES = KIND_ICON;

export function KindTag({ type, onClear, disabled, embedded = true }: KindTagProps): ReactNode {
  const { t } = useTranslation();
  const Icon = TYPE_STYLES[type];
  const label = t(kindLabelKey(type));
  return (
    <span
      className={embedded ? 'rq-tag' : 'rq-tag rq-tag-alone'}
      style={{ color: embedded ? KIND_TONE[type].mark : undefined }}
      data-testid={`kind-tag-${type}`}
    >
      <span className="rq-tag-ico">
        <Icon size={15} aria-hidden="true" />
      </span>
      {label}
      <button
        type="button"
        className="rq-tag-x"
        data-testid={`kind-tag-${type}-clear`}
        aria-label={t('genStream.kindClear', { kind: label })}
        disabled={disabled}
        onClick={onClear}
      >
        <X size={13} aria-hidden="true" />
      </button>
    </span>
  );
}
