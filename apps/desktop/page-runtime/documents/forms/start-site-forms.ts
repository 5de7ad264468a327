/** For published pages with forms. */
import { keepTicket } from '../../data-runtime/class-ticket.ts';
import { pageAnswers } from '../../data-runtime/page-answers.ts';
import { installFileNote } from './file-note.ts';
import { installSiteForms } from './site-forms.ts';

keepTicket();
(window as { LXPageAnswers?: unknown }).LXPageAnswers = pageAnswers;
installSiteForms(pageAnswers);
installFileNote();
