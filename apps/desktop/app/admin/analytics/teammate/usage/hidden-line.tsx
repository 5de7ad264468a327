// Says what is left out of the figures, shows it if one likes, and has the link that leaves a browser of ours out.
import { type ReactNode, useState } from 'react';
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import type { People } from '#shared/service/admin/analytics/window.ts';
import { copyText } from '../../../../core/host/copy-text.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../../core/log/logger.ts';
import { addressLine, hiddenLine, unsortedLine } from './hidden-lines.ts';

const log = createLogger('tm-usage');

interface HiddenLineProps {
  hidden: TeammateUsage['hidden'];
  /** Whose figures these are: those of the answer, not of a request under way. */
  mode: People;
  onMode(mode: People): void;
}

export function HiddenLine({ hidden, mode, onMode }: HiddenLineProps): ReactNode {
  const isReal = mode === 'real';
  const more = [addressLine(hidden), unsortedLine(hidden)];
  return (
    <div className="tu-hidden">
      <p>
        {hiddenLine(hidden, mode)}{' '}
        <Button aria-pressed={!isReal} onClick={() => onMode(isReal ? 'everyone' : 'real')}>
          {isReal ? 'Show them' : 'Hide them'}
        </Button>
        {hidden.markLink && (
          <>
            {' · '}
            <CopyMarkLink link={hidden.markLink} />
          </>
        )}
      </p>
      {more.map((line) => line && <p key={line}>{line}</p>)}
    </div>
  );
}

function CopyMarkLink({ link }: { link: string }): ReactNode {
  const [isCopied, setCopied] = useState(false);
  const copy = async (): Promise<void> => {
    if (await copyText(link)) setCopied(true);
    else log.warn('copy failed');
  };
  return (
    <Button
      title="Open it once on each browser you use: it leaves that browser out of these numbers."
      onClick={() => void copy()}
    >
      <span aria-live="polite">{isCopied ? 'Link copied' : 'Copy the "this is me" link'}</span>
    </Button>
  );
}
