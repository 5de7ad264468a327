// Where a new QR code leads.
import { ChevronRight } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { QrCodeSvg } from '../../core/kit/figures/qr-code.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { focusFirst, InsertSubPanel } from './sub-panel.tsx';

/**
 * `key` is the React key of the button and the end of its test id, so two options with the same
 * key would clash.
 */
export interface QrTargetOption {
  key: string;
  title: string;
  url: string;
}

export interface QrPickerProps {
  t: Translate;
  options: readonly QrTargetOption[];
  onPick(url: string): void;
  onBack(): void;
}

/**
 * A click hands over `url` alone; the caller isn't told the key or the title. The first button has
 * `focusFirst` as its ref. That function is the same one on each render, so React runs it when the
 * button appears and not again, and a later render doesn't pull the keyboard back. With no
 * options, just the lead text stands under the header.
 */
export function QrPicker({ t, options, onPick, onBack }: QrPickerProps): ReactNode {
  return (
    <InsertSubPanel
      t={t}
      title={t('insert.label.qr')}
      onBack={onBack}
      testId="insert-qr-picker"
      backTestId="insert-qr-back"
    >
      <p className="ip-lead">{t('toolbar.qrLinksTo')}</p>
      {options.map(({ key, title, url }, position) => (
        <button
          key={key}
          type="button"
          className="qp-row"
          data-testid={`insert-qr-${key}`}
          style={{ '--ip-i': position } as CSSProperties}
          ref={position === 0 ? focusFirst : undefined}
          onClick={() => onPick(url)}
        >
          <QrCodeSvg value={url} size={52} label="" />
          <span>
            <strong>{title}</strong>
            <span dir="ltr">{url}</span>
          </span>
          <ChevronRight className="eb-more" size={16} aria-hidden="true" />
        </button>
      ))}
    </InsertSubPanel>
  );
}
