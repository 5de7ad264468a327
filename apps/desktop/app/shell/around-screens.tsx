// What goes on around every screen: Vyr's runs, uploads, and what reaches the window from the computer. Its code comes
// once the first screen is drawn.
import { type ReactNode, useEffect } from 'react';
import { AiRuns } from './ai-runs/ai-runs.tsx';
import { installWindow } from './desktop/install-window.ts';
import { followUploads } from './files/uploads/follow-uploads.ts';
import { Uploads } from './files/uploads/uploads.tsx';

export function AroundScreens(): ReactNode {
  useEffect(installWindow, []);
  useEffect(followUploads, []);
  return (
    <>
      <Uploads />
      <AiRuns />
    </>
  );
}
