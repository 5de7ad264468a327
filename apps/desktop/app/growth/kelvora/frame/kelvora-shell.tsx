// The way into the analysis console. Whoever isn't let in learns nothing of it, and loads none of it.
import { type ReactNode, useEffect, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useBeginAnew } from '../../../core/session/begin-anew.ts';
import { NotFoundPage } from '../../not-found-page.tsx';
import { checkAccess } from './check-access.ts';

/**
 * On mount the shell asks the server once whether the console may open, and until the answer comes
 * it shows only an empty busy area. The answer then chooses between the board, whose module is
 * imported lazily, and the plain not-found page. The path is handed to the board as it came.
 */
const log = createLogger('Kelvora');

const LightRoot = lazyNamed(() => import('../board/light-root.tsx'), 'LightRoot', Waiting);

export function KelvoraShell({ path }: { path: string }): ReactNode {
  useBeginAnew();
  const [access, setAccess] = useState<'checking' | 'granted' | 'denied'>('checking');
  useEffect(() => {
    // An answer may come after the shell has gone; the cleanup clears this, and the late answer is
    // then dropped.
    let isShown = true;
    void checkAccess().then((isOpen) => {
      if (!isShown) return;
      if (!isOpen) log.debug('access refused by server');
      setAccess(isOpen ? 'granted' : 'denied');
    });
    return () => {
      isShown = false;
    };
  }, []);
  if (access === 'denied') return <NotFoundPage />;
  return access === 'granted' ? <LightRoot path={path} /> : <Waiting />;
}

export default KelvoraShell;

function Waiting(): ReactNode {
  return <div aria-busy="true" style={{ minHeight: '100vh' }} />;
}
