import { type ReactNode, useEffect, useRef } from 'react';
import { CodeForm, type CodeFormProps } from '../../../accounts/codes/code-form.tsx';

/** The field for a code has the keyboard as soon as it is there, and again once a code was wrong. */
export function CodeStep(props: CodeFormProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  const { problem } = props;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last code was refused.
  useEffect(() => box.current?.querySelector('input')?.focus(), [problem]);
  return (
    <div ref={box}>
      <CodeForm {...props} />
    </div>
  );
}
