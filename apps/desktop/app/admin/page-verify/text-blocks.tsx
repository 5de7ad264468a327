// Long texts with numbered lines, such as prompts and what a check has measured. They scroll by themselves.
import type { ReactNode } from 'react';
import { CopyButton } from '../kit/copy-button.tsx';
import './page-verify.css';

export interface TextBlockProps {
  text?: string | null;
  label?: string;
  /** It stands among other things, and stays lower. */
  isLow?: boolean;
}

export function TextBlock({ text, label, isLow = false }: TextBlockProps): ReactNode {
  const whole = text ?? '';
  const lines = whole.split('\n');
  return (
    <div className="sapv-text" data-low={isLow || undefined}>
      <header>
        {label && <b>{label}</b>}
        <small>
          {lines.length.toLocaleString()} lines · {whole.length.toLocaleString()} chars
        </small>
        <CopyButton done="Copied" getText={() => whole} />
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard. */}
      <div role="region" aria-label={label ?? 'Text'} tabIndex={0}>
        <table role="presentation">
          <tbody>
            {lines.map((line, index) => (
              <tr key={index}>
                <td aria-hidden="true">{index + 1}</td>
                <td>{line || '\u00a0'}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </div>
  );
}

export function JsonBlock({ value, ...more }: Omit<TextBlockProps, 'text'> & { value: unknown }): ReactNode {
  return <TextBlock text={indented(value)} {...more} />;
}

/** A text that is no JSON stays as it is. */
export function indented(value: unknown): string {
  try {
    const read: unknown = typeof value === 'string' ? JSON.parse(value) : value;
    return JSON.stringify(read, null, 2) ?? String(value);
  } catch {
    return String(value);
  }
}
