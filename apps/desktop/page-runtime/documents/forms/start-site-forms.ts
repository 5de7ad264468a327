/** For published pages with forms. */
import { pageAnswers } from '../../data-runtime/page-answers.ts';
import { installFileNote } from './file-note.ts';
import { installSiteForms } from './site-forms.ts';

(window as { LXPageAnswers?: unknown }).LXPageAnswers = pageAnswers;
installSiteForms(pageAnswers);
installFileNote();
