// The browser's address bar draws its suggestions with pages of its own, which every new window loads ahead. They take more time
// than many of ours, and our windows have no address bar.

/** For `--disable-features`. A browser that doesn't know them passes them over. */
export const ADDRESS_BAR_PAGES = 'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup';
