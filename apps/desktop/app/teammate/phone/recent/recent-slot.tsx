/*
 * Connects the teammate's state to the row of recent files. On a narrow screen it picks them from
 * `sent` and `files`; otherwise it passes an empty list, for which the row draws nothing.
 */
import { type ReactNode, useMemo } from 'react';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { PhoneRecent2 } from './phone-recent.tsx';
import { recentFiles } from './recent-files.ts';

/** Above the threads, on a phone. */
export function RecentSlot({ env }: SlotProps): ReactNode {
  const { tm, t, host, say, narrow } = env;
  const { sent, files } = tm.state;
  // The files are sorted again only when one of these three changes.
  const recent = useMemo(() => (narrow ? recentFiles(sent, files) : []), [narrow, sent, files]);
  return (
    <PhoneRecent2
      files={recent}
      t={t}
      host={host}
      onOpenThread={({ askId }) => openAskInThread(askId)}
      onSave={tm.actions.saveFile}
      say={say}
    />
  );
}
