import { memo, type ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { placeWords } from '../../drives/drive-words.ts';
import { Marked } from '../../words/marked.tsx';
import { matchRanges } from '../../words/match-marks.ts';
import { whyLine } from '../../words/why-line.ts';

/** Why the file was found, and where it lies. A mouse that goes over the list writes none of the lines anew. */
export const WhyWords = memo(function WhyWords({ row, ask }: { row: FindRow; ask: string }): ReactNode {
  const { t, locale } = useTranslation();
  // That its name has the words is seen by their marks, where it has the very words.
  const isMarked = matchRanges(row.name, ask).length > 0;
  const why = row.why?.filter(({ k }) => k !== 'name' || !isMarked);
  const place = placeWords(t, row);
  return (
    <>
      <Marked line={whyLine(t, locale, { ...row, why })} ask={ask} />
      {place && ` · ${place}`}
    </>
  );
});
