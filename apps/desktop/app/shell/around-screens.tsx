// What goes on around every screen: Vyr's runs, uploads, what others do to files, and what reaches the window from the
// computer. Its code comes once the first screen is drawn.
import { type ReactNode, useEffect } from 'react';
import { AiRuns } from './ai-runs/ai-runs.tsx';
import { installWindow } from './desktop/install-window.ts';
import { installFiles } from './files/install-files.ts';
import { followUploads } from './files/uploads/follow-uploads.ts';
import { Uploads } from './files/uploads/uploads.tsx';

export function AroundScreens(): ReactNode {
  useEffect(installWindow, []);
  useEffect(installFiles, []);
  useEffect(followUploads, []);
  return (
    <>
      <Uploads />
      <AiRuns />
    </>
  );
}
