// Every text of the comment widget, in English. The shell sends them in the person's language when it mounts the
// widget, together with the language itself; what it doesn't send stays English.

export const COMMENT_STRINGS = {
  'comments.title': 'Comments',
  'comments.close': 'Close comments',
  'comments.new': 'Comment',
  'comments.showResolved': 'Show resolved',
  'comments.hideResolved': 'Hide resolved',
  'comments.empty': 'No comments yet',
  'comments.emptyHint': 'Select some words, then press Comment beside them.',
  'comments.allResolved': 'Everything is resolved',
  'comments.failed': 'The comments could not be loaded.',
  'comments.retry': 'Try again',
  'comments.write': 'Write a comment',
  'comments.reply': 'Reply',
  'comments.send': 'Comment',
  'comments.save': 'Save',
  'comments.cancel': 'Cancel',
  'comments.sendFailed': 'This could not be sent. Your words are still here: try again.',
  'comments.resolve': 'Resolve',
  'comments.reopen': 'Reopen',
  'comments.edit': 'Edit',
  'comments.delete': 'Delete',
  'comments.deleteSure': 'Delete it?',
  'comments.like': 'Like',
  'comments.detached': 'No longer on the page',
  'comments.attach': 'Attach to the selected text',
  'comments.now': 'now',
  'comments.someone': 'Someone',
  'comments.thing.picture': 'Picture',
  'comments.thing.media': 'Recording',
  'comments.thing.equation': 'Equation',
  'comments.thing.drawing': 'Drawing',
  'comments.thing.control': 'Field',
  'comments.thing.element': 'Part of the page',
} as const;

export type CommentStringKey = keyof typeof COMMENT_STRINGS;
