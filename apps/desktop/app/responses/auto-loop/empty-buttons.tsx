// What a responses screen without answers offers: trying the page out, and looking once more.
import type { ReactNode, Ref } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { EyeGlyph, ResultsGlyph } from './glyphs.tsx';

/**
 * `label` arrives translated and serves both as the visible text and as the accessible name.
 */
interface EmptyButtonProps {
  label: string;
  onClick(): void;
}

/**
 * `ref` comes in as a prop beside the others and goes on to the button, so that the caller can
 * reach the element itself.
 */
export function PreviewButton({
  label,
  onClick,
  ref,
}: EmptyButtonProps & { ref?: Ref<HTMLButtonElement> }): ReactNode {
  return (
    <Button ref={ref} look="primary" testId="responses-empty-preview" aria-label={label} onClick={onClick}>
      <EyeGlyph />
      {label}
    </Button>
  );
}

/**
 * Takes no `ref`, unlike `PreviewButton`.
 */
export function ViewResponsesButton({ label, onClick }: EmptyButtonProps): ReactNode {
  return (
    <Button look="outline" testId="responses-empty-recheck" aria-label={label} onClick={onClick}>
      <ResultsGlyph />
      {label}
    </Button>
  );
}
