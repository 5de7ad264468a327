import { memo, type ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { placeWords } from '../../drives/drive-words.ts';
import { Marked } from '../../words/marked.tsx';
import { whyDate, whyLine, withoutMarked } from '../../words/why-line.ts';

/** Why the file was found, and where it lies. A mouse that goes over the list writes none of the lines anew. */
export const WhyWords = memo(function WhyWords({ row, ask }: { row: FindRow; ask: string }): ReactNode {
  const { t, locale } = useTranslation();
  const place = placeWords(t, row);
  return (
    <>
      <Marked line={whyLine(t, locale, withoutMarked(row, ask))} ask={ask} date={whyDate(locale, row)} />
      {place && ` · ${place}`}
    </>
  );
});
