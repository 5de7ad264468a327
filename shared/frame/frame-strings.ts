// Every text that the runtime shows inside a document frame, in English. The shell translates this list and sends it
// on "set-i18n"; until then, and for a text that it doesn't send, these stand.
//
// A text that depends on a number has one entry for each plural form of a language ("….one", "….other"), and
// `{count}` stands for the number.

export const FRAME_STRINGS = {
  aiEdit: 'Edit',
  usePill: 'Click to use',
  editLink: 'Edit link',
  editButton: 'Edit button',
  editField: 'Edit field',
  elementGrip: 'Select this object',
  tableGrip: 'Select the table',

  deckViewEditingDisabled: 'This deck is open for viewing. Switch to editing to change it.',
  offlineEditingDisabled: 'You are offline. Editing goes on when the connection is back.',
  generationRunning: 'Vyr is writing this page. You can edit it in a moment.',

  deckPlaceholderTitle: 'Click to add a title',
  deckPlaceholderBody: 'Click to add text',

  linkBlockedUnsafeScheme: 'This address cannot be used for a link.',

  'multiSelect.marqueeHint': 'Drag to grab the elements you want to edit. Esc to cancel.',
  'multiSelect.lassoHint': 'Draw a loop around the things you want. Esc to cancel.',
  'multiSelect.keysHint': 'Space takes an element in or out. Enter finishes, Esc cancels.',
  'multiSelect.count.one': '{count} selected',
  'multiSelect.count.other': '{count} selected',
  'multiSelect.move': 'Drag to move them together, or use the arrow keys',
  'multiSelect.menu': 'What to do with the selected elements',
  'multiSelect.touchHint': 'Tap to add or remove',
  'multiSelect.done': 'Done',

  'multiFormat.nothingChanged': 'Nothing to change — {reason}.',
  'multiFormat.someSkipped': 'Applied to {applied} of {total} — {skipped} skipped ({reason}).',
  'multiFormat.elements.one': '{count} element',
  'multiFormat.elements.other': '{count} elements',
  'multiFormat.noTextForList': 'a list needs text, and none of the selection has any',
  'multiFormat.listNeedsText': 'a list needs text',
  'multiFormat.linkNeedsText': 'a link needs text or an existing link',
  'multiFormat.blockNeedsText': 'block style applies to text blocks, not list rows or media',

  'docHints.title': 'Give it a title',
  'docHints.lines':
    'Then start writing. Everything is saved as you go.\nBegin a line with # for a heading, or with - for a list.',

  'comments.open': 'Show the comments here',

  docTocEmpty: 'Add headings to build a table of contents',

  'placeholders.allDone': 'All done. Nothing left to fill in.',
  'placeholders.itemsToComplete.one': '{count} item to complete',
  'placeholders.itemsToComplete.other': '{count} items to complete',
  'placeholders.fillHint': 'Click an item to fill it in.',
  'placeholders.jumpToNext': 'Next item',

  'reactiveForm.submit': 'Submit',
  'reactiveForm.submitted': 'Thank you. Your answers have been sent.',
  'reactiveForm.notWired': 'This form cannot take answers yet.',
  'reactiveForm.retry': 'Try again',

  'discover.spotlightBody': 'Click anything on the page to edit it.',
  'discover.spotlightBodyLive': 'Click text to edit it. Buttons and links work as on the finished page.',
  'discover.spotlightBodyTouch': 'Tap Edit to change this page.',
  'discover.spotlightTouchEngaged': 'Tap anything on the page to edit it.',
  'discover.spotlightDismiss': 'Got it',
  'discover.spotlightDone': 'That is all. Everything on the page works like this.',
  'discover.hint': 'Edit this',

  'toolDialogs.crop.hint': 'Drag the edges to crop',
  'toolDialogs.crop.reset': 'Show all of it',
  'toolDialogs.crop.cancel': 'Cancel',
  'toolDialogs.crop.apply': 'Crop',

  'toolDialogs.link.title': 'Link',
  'toolDialogs.link.address': 'Paste or type an address',
  'toolDialogs.link.addressOrPlace': 'Paste an address, or find a heading',
  'toolDialogs.link.places': 'Places in this document',
  'toolDialogs.link.bookmark': 'Bookmark',
  'toolDialogs.link.newTab': 'Open in a new tab',
  'toolDialogs.link.remove': 'Remove link',
  'toolDialogs.link.apply': 'Apply',

  'toolDialogs.proof.spelling': 'Spelling',
  'toolDialogs.proof.grammar': 'Grammar',
  'toolDialogs.proof.remove': 'Remove “{words}”',
  'toolDialogs.proof.ignore': 'Ignore',
  'toolDialogs.proof.ignoreAll': 'Ignore all',
  'toolDialogs.proof.addWord': 'Add to dictionary',
  'toolDialogs.proof.openCheck': 'Check everything',

  'toolDialogs.signature.word': 'Signature',
  'toolDialogs.signature.hint': 'Click to sign',

  'toolDialogs.chip.title': 'Options',
  'toolDialogs.chip.hint': 'One on each line',
  'toolDialogs.chip.edit': 'Edit options',
  'toolDialogs.chip.save': 'Save',
  'toolDialogs.chip.cancel': 'Cancel',

  'toolDialogs.linkFork.mail': 'Writes a mail to {to}',
  'toolDialogs.linkFork.tel': 'Calls {to}',
  'toolDialogs.linkFork.sms': 'Writes a message to {to}',
  'toolDialogs.linkFork.site': 'Opens {to}',
  'toolDialogs.linkFork.away': 'Leaves this page',
  'toolDialogs.linkFork.try': 'Try it',
  'toolDialogs.linkFork.edit': 'Edit link',
  'toolDialogs.linkChip.edit': 'Edit',
  'toolDialogs.linkChip.copy': 'Copy',
  'toolDialogs.linkChip.copied': 'Link copied',

  'toolDialogs.linked.offer': 'Link in {n} places',
  'toolDialogs.linked.offerHint': 'A change of one changes the others',
  'toolDialogs.linked.linkedThem': 'Linked in {n} places. Change one, and the others follow.',
  'toolDialogs.linked.card': 'Linked value',
  'toolDialogs.linked.places': '{n} places',
  'toolDialogs.linked.unlink': 'Unlink',
  'toolDialogs.linked.unlinked': 'Unlinked. Each place stands for itself now.',
  'toolDialogs.linked.translated': 'The translation follows: {lang}',
  'toolDialogs.linked.couldNot': 'The other language could not follow this change. Look at it once more.',

  'toolDialogs.draw.strip': 'Drawing tools',
  'toolDialogs.draw.select': 'Select',
  'toolDialogs.draw.connector': 'Connect',
  'toolDialogs.draw.lines': 'Kind of line',
  'toolDialogs.draw.conn.arrow': 'Arrow',
  'toolDialogs.draw.conn.line': 'Line',
  'toolDialogs.draw.conn.elbow': 'Elbow arrow',
  'toolDialogs.draw.conn.curve': 'Curved arrow',
  'toolDialogs.draw.image': 'Picture',
  'toolDialogs.draw.autoConnect': 'Connect the shapes for me',
  'toolDialogs.draw.fill': 'Fill',
  'toolDialogs.draw.line': 'Outline',
  'toolDialogs.draw.text': 'Text colour',
  'toolDialogs.draw.none': 'None',
  'toolDialogs.draw.delete': 'Delete',
  'toolDialogs.draw.done': 'Done',

  'toolDialogs.sheetChart.options': 'Chart options',
  'toolDialogs.sheetChart.edit': 'Edit chart',
  'toolDialogs.sheetChart.delete': 'Delete chart',
  'toolDialogs.sheetChart.empty': 'There is nothing to chart yet. Type some numbers first.',

  'toolDialogs.chart.strip': 'Chart',
  'toolDialogs.chart.kind': 'Kind',
  'toolDialogs.chart.measure': 'Shows',
  'toolDialogs.chart.why': 'Why?',
  'toolDialogs.chart.close': 'Close',
  'toolDialogs.chart.tableGone': 'The table this chart was drawn from is gone.',
  'toolDialogs.chart.whyTitle': 'Why this chart',
  'toolDialogs.chart.columns': 'The columns of the table',
  'toolDialogs.chart.kind.bar': 'Bars',
  'toolDialogs.chart.kind.bar-h': 'Lying bars',
  'toolDialogs.chart.kind.bar-grouped': 'Bars side by side',
  'toolDialogs.chart.kind.line': 'Line',
  'toolDialogs.chart.kind.area': 'Area',
  'toolDialogs.chart.kind.pie': 'Ring',
  'toolDialogs.chart.kind.none': 'Nothing',
  'toolDialogs.chart.role.category': 'Names the rows',
  'toolDialogs.chart.role.time': 'Time',
  'toolDialogs.chart.role.measure': 'Numbers',
  'toolDialogs.chart.role.label': 'Label',
  'toolDialogs.chart.role.ignore': 'Left out',
} as const;

/**
 * The union of the keys above, taken from the object itself, so a new entry widens it and a
 * removed one turns each typed use of its key into a compile error. A plural text is in it only
 * with its ending: "multiSelect.count.one" and "multiSelect.count.other" are keys, while
 * "multiSelect.count" is not, so code that picks a form from a number has to build the whole key.
 * English has just these two forms here, so a key such as "multiSelect.count.few" from another
 * language lies outside this type. It exists at compile time alone and checks no key that arrives
 * in a message.
 */
export type FrameStringKey = keyof typeof FRAME_STRINGS;

/** Beside the texts, the shell sends their language under this key. */
export const FRAME_LANGUAGE_KEY = 'language';
