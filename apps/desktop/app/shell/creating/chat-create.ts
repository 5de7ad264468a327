// The chat asks for something to be built: the create flow runs inside the conversation.
import type { ChatCreateRequest } from '../../chat/create-request.ts';
import { letWait } from '../../chat/store/waiting-handoffs.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { outputFlowSetup } from '../../create/doors/output-flow.ts';
import { setNextFlowRunOrigin } from '../../create/run-log/run-log.ts';
import { lastAiEditRequest } from '../ai-runs/run-status.ts';
import { beginAskedRun } from './begin-run.ts';
import { beginCreateSession, composerCreate } from './composer-create.ts';
import { cancelIntake, endCreateFlow } from './end-create-flow.ts';
import { beginChatBuild, chatBuild } from './flow/chat-host.ts';
import { intake, NO_INTAKE, setIntake } from './flow/intake.ts';
import { lockRunKindToVideo } from './pending-kind.ts';

/** A build that still asks its questions makes way; one that is being written doesn't. */
export function onStartCreate(request: ChatCreateRequest): void {
  const build = chatBuild.get();
  if (!build || build.ended) {
    // A build that has ended still stands in chatBuild, so it is closed before beginChatBuild puts
    // the next one there.
    if (build) endCreateFlow({ reason: 'chat-next' });
    startChatCreate(request);
  } else if (build.asking) {
    cancelIntake();
    // The old intake leaves the screen first.
    setTimeout(() => startChatCreate(request));
  } else {
    letWait(request);
    showToast(translateStandalone('chat.flow.busy'), { kind: 'info' });
  }
}

/**
 * Fills the intake from the chat's request, then takes one of two ways: something new goes through
 * composerCreate, a change to an existing page or folder is set up here.
 */
function startChatCreate(asked: ChatCreateRequest): void {
  const { request, title, outputType, source, into, folderPath } = asked;
  beginChatBuild(asked);
  const setup = outputFlowSetup(outputType, source);
  const isVideo = setup.contentIntent === 'video';
  // Video wins over the form intent. For a form, visualFormat becomes null and contentIntent
  // "form", whatever format the output type would give.
  const isForm = asked.intent === 'form' && !isVideo;
  const contentIntent = isForm ? 'form' : (setup.contentIntent ?? null);
  const visualFormat = isForm ? null : (setup.visualFormat ?? null);
  const givenAnswers = setup.askQuestions ? null : { projectName: title };
  const newItemContext = folderPath ? { folderPath, name: title } : null;
  const cowrites = asked.mode === 'cowrite';
  // Starting from NO_INTAKE drops what an earlier request left. It has to come before
  // composerCreate, which for the chat adds only the prompt and whether to ask for a workspace,
  // and leaves these kinds as they are.
  intake.set({ ...NO_INTAKE, cowrites, contentIntent, visualFormat, givenAnswers, newItemContext });
  // The origin must be known before beginAskedRun starts the attempt, as it is meant for the next
  // run.
  const origin = { surface: 'chat', outputType, outputSource: source, chatThread: asked.threadId };
  if (isVideo) lockRunKindToVideo('chat', origin);
  else setNextFlowRunOrigin(origin);
  if (!into) {
    // Without fromChat, a video or a request in Private Mode could be sent back to the chat as a
    // message.
    composerCreate(request, { fromChat: true });
    return;
  }

  beginCreateSession();
  const about = { path: into.path, aiPrompt: request, visualFormat, contentIntent };
  // A page is edited as a file. For a folder, setup.contentIntent decides, not the local
  // contentIntent: a form known only by its intent still becomes a folder edit.
  if (into.kind === 'page') {
    lastAiEditRequest.set({ path: into.path, prompt: request });
    setIntake({ agentContext: { kind: 'file-agent', ...about } });
  } else if (setup.contentIntent) setIntake({ pictureFolder: into.path });
  else setIntake({ agentContext: { kind: 'folder-edit', ...about, offerDesign: true } });
  setIntake({ prompt: request });
  // Last, because it reads the intake: agentContext of kind "file-agent" is what makes the attempt
  // a file edit.
  beginAskedRun();
}
