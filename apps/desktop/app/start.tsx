// Starts the application in a window. This file only joins the areas together: each of them says for itself what it
// does.
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './core/kit/look.css';
import { createBrowserBridge } from './core/host/browser-bridge.ts';
import { getConsoleCapture } from './core/log/console-capture.ts';
import { I18nProvider } from './core/words/provider.tsx';
import { loadDrafts } from './drive/files/drafts/page-draft.ts';
import { migrateLegacyFragmentToQuery } from './shell/address/legacy-address.ts';
import { App } from './shell/app.tsx';
import { installPageEdits } from './shell/open-page/changes/page-copy.ts';
import { installPageIdentity } from './shell/open-page/changes/page-identity.ts';
import { installSaving } from './shell/open-page/saving/install-saving.ts';
import { installHistory, showAddressedPlace, showWhatComes } from './shell/place/landing.ts';
import { startSession } from './shell/session/start-session.ts';

getConsoleCapture();
window.veskarune ??= createBrowserBridge();
migrateLegacyFragmentToQuery();
showWhatComes();

const ready = Promise.all([startSession(), loadDrafts()]);
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <I18nProvider>
      <App />
    </I18nProvider>
  </StrictMode>,
);
await ready;
installPageEdits();
installPageIdentity();
installSaving();
installHistory();
await showAddressedPlace();
