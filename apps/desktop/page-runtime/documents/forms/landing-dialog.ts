/** The dialog that says where people go once they have sent a form. */
import { REDIRECT_ATTR } from '#shared/documents/form-markup.ts';
import { h, tkButton, tkSetBusy } from '../../core/tool-kit/tool-elements.ts';
import { tkField, tkInput } from '../../core/tool-kit/tool-fields.ts';
import { openToolSheet } from '../../core/tool-kit/tool-sheet.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { createThankYouPage, doneRow, framePagePath, localThankYouPageHtml } from './thank-you-page.ts';

/** For a form's button. */
export function __openLandingPageEditor(button: HTMLElement): void {
  // Without a page path the dialog gets no `generate`, and so offers no button for making a page.
  const pagePath = framePagePath();
  openLandingPageDialog({
    value: button.getAttribute(REDIRECT_ATTR) ?? '',
    ...(pagePath && { generate: () => createThankYouPage({ pagePath, html: localThankYouPageHtml() }) }),
    onSave(address) {
      runDocumentTool((host) => {
        // Taken before the attribute changes, since the commit is handed the markup as it was.
        // Comparing it afterwards keeps a save that changes nothing from being committed.
        const before = button.outerHTML;
        if (address) button.setAttribute(REDIRECT_ATTR, address);
        else button.removeAttribute(REDIRECT_ATTR);
        if (button.outerHTML !== before) host.commit([{ el: button, before }], 'Edit landing page');
      });
    },
  });
}

export interface LandingDialog {
  value: string;
  /** Makes a thank-you page and answers the name of its file. */
  generate?(): Promise<string>;
  /** An empty address leaves people where they are. */
  onSave(address: string): void;
}

export function openLandingPageDialog({ value, generate, onSave }: LandingDialog): void {
  defineToolCss('landing-dialog', CSS_TEXT);
  const address = tkInput({
    value,
    placeholder: 'thank-you.html',
    dir: 'ltr',
    onInput: () => address.input.removeAttribute('aria-invalid'),
  });
  const outcome = h('div', 'lp-outcome');
  const save = () => {
    const typed = address.input.value.trim();
    // An empty field skips the check and is passed on as "", which for a form's button removes the
    // attribute.
    if (typed && !isPageAddress(typed)) {
      address.input.setAttribute('aria-invalid', 'true');
      say(tr('toolDialogs.landing.unsafe'));
      return;
    }
    // Reached only with an address that passed; a refused one leaves the dialog open with its
    // message.
    onSave(typed);
    sheet.close();
  };
  const say = (text: string) => {
    const line = h('p', 'lp-failed', text);
    line.setAttribute('role', 'alert');
    // Replaces whatever stood there, so a failure and an earlier success never show together.
    outcome.replaceChildren(line);
  };
  const make = tkButton({
    label: tr('toolDialogs.landing.make'),
    async onClick() {
      tkSetBusy(make, true, tr('toolDialogs.landing.making'));
      try {
        // The button is put into the sheet only when `generate` was given, so it is there whenever
        // this runs.
        const name = await generate!();
        // In an address, these characters would start a fragment, a query or an escape. "a#b.html"
        // therefore becomes "a%23b.html", while other names stay as they are. The field is only
        // filled here; nothing is stored until the dialog is saved.
        address.input.value = /[#?%]/.test(name) ? encodeURIComponent(name) : name;
        outcome.replaceChildren(doneRow(tr('toolDialogs.landing.made', { name })));
        // Hidden after a success so that no second page is made; after a failure it stays for
        // another try.
        make.hidden = true;
      } catch {
        say(tr('toolDialogs.landing.failed'));
      }
      tkSetBusy(make, false);
    },
  });
  address.input.addEventListener('keydown', (event) => {
    // An Enter that confirms a composed word must not save the dialog.
    if (event.key === 'Enter' && !event.isComposing) save();
  });
  const sheet = openToolSheet({
    overlay: 'landing-dialog',
    title: tr('toolDialogs.landing.title'),
    closeLabel: tr('toolDialogs.formField.cancel'),
    body: [
      tkField({
        label: tr('toolDialogs.landing.address'),
        control: address.el,
        hint: tr('toolDialogs.landing.hint'),
      }),
      outcome,
      ...(generate ? [make] : []),
    ],
    foot: [
      tkButton({ label: tr('toolDialogs.formField.cancel'), onClick: () => sheet.close() }),
      tkButton({ kind: 'primary', label: tr('toolDialogs.formField.save'), onClick: save }),
    ],
  });
}

/**
 * Relative names are resolved against the page, so on an https page "thank-you.html" passes, while
 * "mailto:" and "javascript:" addresses don't. `canParse` goes first because `new URL` throws on
 * what it can't read.
 */
function isPageAddress(address: string): boolean {
  return (
    URL.canParse(address, document.baseURI) && /^https?:$/.test(new URL(address, document.baseURI).protocol)
  );
}

const CSS_TEXT = `
.lp-outcome { display: block; margin: 12px 0; }
.lp-done { display: flex; align-items: center; gap: 8px; color: var(--ds-accent-strong); font-weight: 500; }
.lp-failed { margin: 0; color: var(--ds-danger); }
`;
