// The questions that the service has about a request, over everything else. It is open while the intake has a prompt.
import { type ReactNode, useEffect, useState } from 'react';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { detectLocale } from '../../core/words/translate.ts';
import { loadIntakeAutoBuildVariant, loadIntakeConfirmVariant } from '../../create/intake/variants.ts';
import { IntakeOverlay } from '../../generation/intake/intake-overlay.tsx';
import { isAnotherRunning } from '../ai-runs/run-steps.ts';
import { onIntakeBuild } from './after-asking.ts';
import { onIntakeCancel } from './ask-before.ts';
import { materialsAskedAbout } from './attached-materials.ts';
import { ensureCreateSession } from './create-session.ts';
import { chatBuild } from './flow/chat-host.ts';
import { intake } from './flow/intake.ts';

/** `embedded`: it stands in the conversation that asked for the build. */
export function IntakeScreen({ embedded = false }: { embedded?: boolean; onClose?(): void }): ReactNode {
  const { prompt, agentContext } = useStore(intake);
  const way = useWay();
  const isInChat = useStore(chatBuild, (build) => build !== null);
  if (prompt === null || isInChat !== embedded) return null;
  return (
    <IntakeOverlay
      key={prompt}
      prompt={prompt}
      ask={askService}
      {...way}
      embedded={embedded}
      // A change of the open page is begun over that page.
      isQuiet={agentContext?.kind === 'file-agent'}
      makesNew={agentContext === null}
      mayBuild={() => !isAnotherRunning()}
      onBuild={(result) => void onIntakeBuild(result)}
      onCancel={onIntakeCancel}
    />
  );
}

/** Until it is known, all is asked and confirmed. */
function useWay(): { confirms: boolean; skips: boolean } {
  const userId = useStore(session, ({ user }) => user?.id);
  const [way, setWay] = useState({ confirms: true, skips: false });
  useEffect(() => {
    if (!userId) return;
    let isWanted = true;
    void Promise.all([loadIntakeConfirmVariant(userId), loadIntakeAutoBuildVariant(userId)]).then(
      ([confirm, autoBuild]) =>
        isWanted && setWay({ confirms: confirm === 'confirm', skips: autoBuild === 'skip' }),
    );
    return () => {
      isWanted = false;
    };
  }, [userId]);
  return way;
}

function askService(signal: AbortSignal): Promise<Response> {
  const { prompt, visualFormat, contentIntent, agentContext } = intake.get();
  const createSessionId = ensureCreateSession({ step: 'ai-intake', seed: 'intake' });
  // What is attached to the composer has nothing to do with a page that is open.
  const isOfPage = agentContext?.kind === 'file-agent' && chatBuild.get() === null;
  const body = {
    prompt,
    locale: detectLocale(),
    createSessionId,
    visualFormat,
    contentIntent,
    agentContext,
    // Some questions have other answers then.
    materialIds: isOfPage ? [] : materialsAskedAbout(),
  };
  return fetch(apiUrl('/ai/intake'), {
    method: 'POST',
    signal,
    credentials: 'include',
    body: JSON.stringify(body),
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
  });
}
