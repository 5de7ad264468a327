// The teammate's demo in place of the application, on the demo's own host: the same screens, over sample people. Whatever
// they ask the service or the computer by themselves is answered here, so that nothing is done for a real person.
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { appOriginBesideDemo } from '#shared/shell/local-hosts.ts';
import { withParams } from '#shared/text/query.ts';
import { addressQuery } from '../../core/address/address-bar.ts';
import { AppErrorBoundary } from '../../core/boot/crash.tsx';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { beforeSending } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { detectLocale, localeAtHand } from '../../core/words/translate.ts';
import { registerAreas } from '../../teammate/areas.ts';
import { DemoLine } from '../../teammate/demo/frame/demo-line.tsx';
import { FileViewer } from '../../teammate/demo/mine/file-viewer.tsx';
import { createMockHost } from '../../teammate/demo/mock-host.ts';
import { demoAgent } from '../../teammate/demo/replies/demo-agent.ts';
import { demoReplies } from '../../teammate/demo/replies/demo-replies.ts';
import { answerFetchesHere } from '../../teammate/demo/replies/fetch-here.ts';
import { ME, MY_EMAIL, MY_NAME } from '../../teammate/demo/world/cast.ts';
import { hasPast } from '../../teammate/demo/world/settings.ts';
import type { TeammateHost } from '../../teammate/hosts/teammate-host.ts';
import { allowSampleRules } from '../../teammate/rules/client/rules-client.ts';
import { createFakeEngine } from '../../teammate/rules/sample/engine.ts';
import { accountEnd } from '../../teammate/settings/ending/account-end.ts';
import { samplePeople } from '../../teammate/settings/photo-people/sample-people.ts';
import { useConnections } from '../../teammate/thread/connections/use-connections.ts';
import { TeammateThreadScreen } from '../../teammate/thread/screen/teammate-thread-screen.tsx';
import { TEAMMATE_PATH } from '../place/addressed-teammate.ts';
import { forgetDemo } from './forget-demo.ts';
import { demoThreadAddress } from './thread-address.ts';

export async function showDemo(): Promise<void> {
  const host = createMockHost();
  const reply = demoReplies(host.world);
  beforeSending.ask = reply;
  answerFetchesHere(reply);
  window.teammateW3 = demoAgent(host.world);
  window.lxTiravelPeople = samplePeople();
  allowSampleRules(() => createFakeEngine({ seed: hasPast(host.world.settings) ? 'full' : '' }));
  session.set({
    user: { id: ME, displayName: MY_NAME, email: MY_EMAIL, emailVerified: true },
    authChecked: true,
  });
  accountEnd.set(async (remove) => {
    await remove();
    // The demo begins anew, with nothing open over it.
    location.replace(location.pathname + withParams('', { lang: addressQuery().get('lang') }));
  });
  registerAreas();
  await localeAtHand(detectLocale());
  createRoot(document.getElementById('root')!).render(
    <StrictMode>
      <I18nProvider>
        <AppErrorBoundary>
          <Demo host={host} />
          <NoticeHost />
        </AppErrorBoundary>
      </I18nProvider>
    </StrictMode>,
  );
}

/** In a window of the program, the line stands above the frame. */
const isFramed = window.parent !== window;

function Demo({ host }: { host: TeammateHost }) {
  const conn = useConnections(host);
  return (
    <main className="td-page" data-framed={isFramed || undefined}>
      {!isFramed && <DemoLine onClose={() => void close()} />}
      {/* A frame's steps would be those of the window around it. */}
      <TeammateThreadScreen host={host} conn={conn} {...(!isFramed && { place: demoThreadAddress })} />
      <FileViewer host={host} />
    </main>
  );
}

/** Only a tab that was opened for it can be closed. */
async function close(): Promise<void> {
  await forgetDemo({ keepsFolders: false });
  window.close();
  location.assign(appOriginBesideDemo(location.href) + TEAMMATE_PATH);
}
