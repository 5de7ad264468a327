// Somebody's page with its scripts running, in a frame out of which they reach nothing.
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { RUNNING_PAGE_PATH } from '#shared/shell/running-page.ts';

export interface RunningPageProps extends Omit<ComponentProps<'iframe'>, 'src' | 'srcDoc' | 'sandbox'> {
  html: string;
  /** Besides running its scripts. */
  mayOpenWindows?: boolean;
  /** The page has loaded. */
  onLoad?(): void;
}

export function RunningPage({ html, mayOpenWindows, onLoad, ...look }: RunningPageProps): ReactNode {
  const filled = useRef<HTMLIFrameElement>(null);
  /** It loads once empty, and once with the page. */
  const loaded = (frame: HTMLIFrameElement): void => {
    if (filled.current === frame) onLoad?.();
    else frame.contentWindow?.postMessage(html, '*');
    filled.current = frame;
  };
  return (
    <iframe
      {...look}
      // No script of it takes the keyboard from a field beside it, where a browser knows how to refuse that.
      allow="focus-without-user-activation 'none'"
      // Another page gets a frame of its own.
      key={html}
      src={RUNNING_PAGE_PATH}
      sandbox={`allow-scripts${mayOpenWindows ? ' allow-popups allow-popups-to-escape-sandbox' : ''}`}
      onLoad={({ currentTarget }) => loaded(currentTarget)}
    />
  );
}
