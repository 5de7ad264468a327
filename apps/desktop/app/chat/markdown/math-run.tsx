// One formula. Until the converter is here, and where a formula can't be shown, its source stands in its place.
import { type ReactNode, useEffect, useMemo } from 'react';
import { MATH_CSS } from '#shared/math/equation-css.ts';
import { createStore, useStore } from '../../core/store.ts';
import type { safeMathML } from './safe-mathml.ts';

const converter = createStore<{ safeMathML: typeof safeMathML } | null>(null);

/** Nothing before any formula was shown, and for one that can't be. */
export function drawnFormula(tex: string, display: boolean): string | undefined {
  return converter.get()?.safeMathML(tex, display);
}

export function MathRun({ tex, display }: { tex: string; display: boolean }): ReactNode {
  const loaded = useStore(converter);
  useEffect(() => {
    if (!converter.get()) void import('./safe-mathml.ts').then(converter.set, () => undefined);
  }, []);
  const markup = useMemo(() => loaded?.safeMathML(tex, display), [loaded, tex, display]);
  if (!markup) return <code data-testid="chat-math-raw">{tex}</code>;
  const Formula = display ? 'div' : 'span';
  return (
    <>
      <style href="lx-math" precedence="medium">
        {MATH_CSS}
      </style>
      <Formula
        className={display ? 'cht-math cht-math-block' : 'cht-math'}
        data-testid="chat-math"
        title={tex}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: MathML that has passed its check.
        dangerouslySetInnerHTML={{ __html: markup }}
      />
    </>
  );
}
