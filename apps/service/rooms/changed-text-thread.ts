// Compares long pages beside the service's own thread.
import { answerAsks } from '../../desktop/main/threads/asked-thread.ts';
import { type ChangedTextTasks, changedDocument } from './changed-text.ts';

answerAsks<ChangedTextTasks>({ change: async (change) => changedDocument(change) });
