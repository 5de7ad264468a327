// Everything that comments need of the shell for as long as the window is open.
import { installCommentChanges } from './comment-changes.ts';
import { installCommentCount } from './comment-count.ts';
import { installCommentLink } from './comment-link.ts';
import { installCommentWidget } from './comment-widget.ts';

export function installComments(): void {
  installCommentCount();
  installCommentWidget();
  installCommentChanges();
  installCommentLink();
}
