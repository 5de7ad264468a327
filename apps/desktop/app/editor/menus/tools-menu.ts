/*
 * Tables of commands for the file, edit, view and tools menus, written as data. Each part names
 * its menu and may narrow itself to kinds of pages, to a thing at hand or to a condition, and its
 * rows pair a name with what running it does. The conditions are functions, so they are answered
 * when the menus are put together and not when this module loads. Row names matter beyond their
 * texts: `needs` and `AI_CALL_OF` look rows up by them, so a renamed row has to be renamed there,
 * too.
 */
import { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { canHearSpeech } from '../../core/ai/device-speech.ts';
import { DECK_MOTION_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { type MenuPart, WITH_TEXT } from './menu-part.ts';

export const FILE_MENU: readonly MenuPart[] = [
  {
    menu: 'file',
    under: 'people',
    on: ['hosted'],
    rows: [
      ['emailFile', { ui: 'emailFile' }],
      ['emailPeople', { ui: 'emailCollaborators' }],
      ['notify', { ui: 'notifySettings' }],
      ['activity', { ui: 'activity' }],
    ],
  },
];

/**
 * In the first part `needs` is a record, because pasting works without an object at hand and so
 * has no entry. The form part gives a single word instead, which holds for both of its rows.
 */
export const EDIT_MENU: readonly MenuPart[] = [
  {
    menu: 'edit',
    needs: { copyObject: 'object', cutObject: 'object', deleteObject: 'object' },
    rows: [
      ['copyObject', { act: 'copyElement' }],
      ['cutObject', { act: 'cutElement' }],
      ['pasteObject', { act: 'pasteElement' }],
      ['deleteObject', { act: 'deleteSingleElement' }],
    ],
  },
  { menu: 'edit', on: ['doc'], rows: [['selectMatching', { act: 'docSelectMatching' }]] },
  {
    menu: 'edit',
    under: 'form',
    needs: 'form',
    rows: [
      ['fieldSettings', { act: 'editFormField' }],
      ['formLanding', { act: 'editFormLanding' }],
    ],
  },
];

/**
 * The speaker notes are reached by a window event, not by a named tool. In the comment rows the
 * colon parts tool and mode: `openDocUi` turns "commentView:hide" into open "commentView" and mode
 * "hide".
 */
export const VIEW_MENU: readonly MenuPart[] = [
  {
    menu: 'view',
    on: ['slides'],
    rows: [['speakerNotes', { call: () => void sendWindowEvent(DECK_MOTION_EVENT, 'notes') }]],
  },
  {
    menu: 'view',
    on: ['doc'],
    rows: [
      ['ruler', { pref: 'ruler' }],
      ['liveCount', { pref: 'liveWordCount' }],
      ['linkedLook', { pref: 'linkedLook' }],
    ],
  },
  {
    menu: 'view',
    under: 'comments',
    rows: [
      ['commentsOpen', { ui: 'commentView:expand' }],
      ['commentsSmall', { ui: 'commentView:minimize' }],
      ['commentsHidden', { ui: 'commentView:hide' }],
    ],
  },
];

/**
 * A `when` is asked for the rows of its own part, so word count and its neighbours stand apart
 * from the rows that depend on speech or AI.
 */
export const TOOLS_MENU: readonly MenuPart[] = [
  {
    menu: 'tools',
    on: WITH_TEXT,
    when: () => aiCallOffered(AC_CALL.sentence),
    rows: [['writingHelp', { toggle: 'writing' }]],
  },
  {
    menu: 'tools',
    on: ['doc'],
    rows: [
      ['wordCount', { ui: 'wordCount' }],
      ['citations', { ui: 'citations' }],
      ['compare', { ui: 'compare' }],
      ['tasks', { ui: 'tasks' }],
    ],
  },
  {
    menu: 'tools',
    on: ['doc'],
    // Dictation hangs on speech and has no entry in `AI_CALL_OF`, so it must be told apart first.
    // Another row added here needs an entry there, since the `!` hides a missing one from the type
    // check.
    when: (name) => (name === 'dictate' ? canHearSpeech() : aiCallOffered(AI_CALL_OF[name]!)),
    rows: [
      ['proofread', { act: 'docProofread' }],
      ['spellcheck', { pref: 'spellcheck' }],
      ['define', { act: 'docDefine' }],
      ['translate', { ui: 'translate' }],
      ['dictate', { ui: 'dictate' }],
    ],
  },
  {
    menu: 'tools',
    under: 'review',
    on: ['doc'],
    rows: [
      ['suggesting', { toggle: 'suggesting' }],
      ['suggestionList', { ui: 'suggestions' }],
      ['acceptAll', { act: 'docResolveSuggestions', value: '{"ids":[],"accept":true}' }],
      ['rejectAll', { act: 'docResolveSuggestions', value: '{"ids":[],"accept":false}' }],
    ],
  },
  {
    menu: 'tools',
    under: 'typing',
    on: ['doc'],
    rows: [
      ['smartQuotes', { pref: 'smartQuotes' }],
      ['smartSymbols', { pref: 'smartSymbols' }],
      ['autoLinks', { pref: 'autoLinks' }],
      ['capitals', { pref: 'capitaliseSentences' }],
    ],
  },
];

/**
 * Keyed by row name; proofreading and spellcheck share one call and so come and go together. It
 * may stand below `TOOLS_MENU` because it is read when `when` is called, after the module has
 * loaded.
 */
const AI_CALL_OF: Record<string, string> = {
  proofread: 'doc.proofread',
  spellcheck: 'doc.proofread',
  define: 'doc.define',
  translate: 'doc.translate',
};
