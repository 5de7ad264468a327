// Makes the steps of edits of long pages beside the program's own thread.
import { answerAsks } from '../../threads/asked-thread.ts';
import { EDIT_STEPS, type EditSteps } from './edit-steps.ts';

answerAsks<EditSteps>(EDIT_STEPS);
