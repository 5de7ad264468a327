// A page that was sent or mailed may show more than it can hold. Whoever sends it reads what stays out, wherever they are by then.
import { useEffect } from 'react';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { wordList } from '../../../core/words/lists.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { onceAmongWindows } from '../once.ts';

export function sayWithout(
  t: Translate,
  locale: string,
  pages: readonly { name: string; files: readonly string[] }[] = [],
): void {
  for (const { name, files } of pages)
    showToast(t('teammate.send.without', { name, files: wordList(files, locale) }), { kind: 'warning' });
}

export function SentWithout({ host }: { host: TeammateHost }): null {
  const { t, locale } = useTranslation();
  useEffect(
    () =>
      host.subscribe((event) => {
        if (event.type !== 'sent-without') return;
        void onceAmongWindows(`without:${event.targetId} ${event.name}`, () => sayWithout(t, locale, [event]));
      }),
    [host, t, locale],
  );
  return null;
}
