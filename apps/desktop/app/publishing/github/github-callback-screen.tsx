// Where GitHub's sign-in ends, in its own small window: it tells the app that waits, and closes.
import { type ReactNode, useEffect, useState } from 'react';
import { GITHUB_CALLBACK_KEY, GITHUB_CONNECTED } from '#shared/service/github.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './github.css';

/** A window that may not close itself says after this time that the person can. */
const CLOSES_WITHIN_MS = 800;

export function GitHubCallbackScreen(): ReactNode {
  const { t } = useTranslation();
  const isConnected = new URLSearchParams(location.search).get('connected') === 'true';
  const [isWorking, setWorking] = useState(isConnected);
  useEffect(() => {
    if (!isConnected) return;
    window.opener?.postMessage({ type: GITHUB_CONNECTED }, location.origin);
    localStorage.setItem(GITHUB_CALLBACK_KEY, String(Date.now()));
    window.close();
    const timer = setTimeout(() => setWorking(false), CLOSES_WITHIN_MS);
    return () => clearTimeout(timer);
  }, [isConnected]);
  return (
    <main className="gh-page">
      <div className="gh-card" role="status" data-testid="github-callback">
        {isWorking && <span className="ds-spinner" aria-hidden="true" />}
        <h1>{t(isConnected ? 'github.connectedTitle' : 'github.failedTitle')}</h1>
        <p>{t(isConnected ? 'github.connectedBody' : 'github.failedBody')}</p>
      </div>
    </main>
  );
}
