// Names the files whose originals are too big for a link.

import type { ReactNode } from 'react';
import { wordList } from '../../../../core/words/lists.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';

const MOST_NAMED = 3;

export function LeftOut({ names }: { names: readonly string[] }): ReactNode {
  const { t, locale } = useTranslation();
  if (names.length === 0) return null;
  // Files without a name can't be listed but still count below. Of five files, one of them
  // nameless, three are named and "more" is 2.
  const named = names.filter(Boolean).slice(0, MOST_NAMED);
  const more = names.length - named.length;
  const others = more > 0 ? [t('teammate.pickLink.more', { n: more.toLocaleString(locale) })] : [];
  return (
    <p className="tt-pick-note" data-testid="photo-link-left-out" dir="auto">
      {t('teammate.pickLink.tooBig', { names: wordList([...named, ...others], locale) })}
    </p>
  );
}
