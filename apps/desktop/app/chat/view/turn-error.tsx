// Says why an answer has failed.
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';

export function renderTurnError(code: string): ReactNode {
  return <TurnError code={code} />;
}

/** The key of what is said. */
export function chatErrorView(code: string | null | undefined): string {
  // Only two codes have words of their own: 'ai_daily_cap_exceeded' and 'too_large'.
  if (code === 'ai_daily_cap_exceeded') return 'chat.error.dailyCap';
  // Null, undefined, an empty string and unknown codes all end at the generic key, so a failure
  // never goes without a text.
  return code === 'too_large' ? 'chat.error.tooLargePrivate' : 'chat.error.generic';
}

/**
 * An empty code leaves `data-error-code` out altogether.
 */
function TurnError({ code }: { code: string }): ReactNode {
  const { t } = useTranslation();
  return (
    <p className="cht-err" data-error-code={code || undefined}>
      <TriangleAlert size={16} aria-hidden="true" />
      {t(chatErrorView(code))}
    </p>
  );
}
