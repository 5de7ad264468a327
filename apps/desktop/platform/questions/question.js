// The page of a question: text with buttons, or the picker for files and folders. It gets what is asked from its own
// address and sends the answer there.

const here = location.pathname;
/**
 * The module stops here until the question is known, so the code below can read `asked` without
 * checks.
 */
const asked = await (await fetch(`${here}/asked`)).json();
document.documentElement.lang = asked.language;
// The word boundary lets "he-IL" match but not a longer language code that merely begins with the
// same letters.
document.documentElement.dir = /^(?:ar|he|ur)\b/.test(asked.language) ? 'rtl' : 'ltr';
document.title = asked.question?.message ?? asked.request.title;
// While an input method composes a word, its keys are for the word alone.
const isComposed = ({ isComposing, keyCode }) => isComposing || keyCode === 229;
// Listens in the capture phase on the window, so it runs before the other key listeners of the
// page and can keep Escape and Enter from them.
addEventListener('keydown', (event) => isComposed(event) && event.stopImmediatePropagation(), true);
if (asked.kind === 'question') showQuestion(asked.question);
else showPicker(asked);

function say(sentence) {
  // A sentence without a translation is shown in English, as it is.
  return asked.words[sentence] ?? sentence;
}

/**
 * The value is a button's number for a question and a list of paths for the picker, where an empty
 * list means cancelled.
 */
function answer(value) {
  return send('answer', { answer: value });
}

/**
 * The reply is parsed as JSON for every action, so even an answer with nothing to say needs a JSON
 * body.
 */
async function send(action, value) {
  return (await fetch(`${here}/${action}`, { method: 'POST', body: JSON.stringify(value) })).json();
}

function showQuestion({ message, detail, buttons, standard }) {
  const made = buttons.map((text, number) =>
    make('button', {
      textContent: text,
      className: number === standard ? 'main' : '',
      onclick: () => answer(number),
    }),
  );
  document.body.append(
    make(
      'div',
      { className: 'text' },
      make('h1', { textContent: message }),
      detail && make('p', { textContent: detail }),
    ),
    make('footer', {}, make('span', { className: 'rest' }), ...made.toReversed()),
  );
  // `toReversed` made a copy for the footer, so `made` still has the order of `buttons` and
  // `standard` finds its button.
  made[standard]?.focus();
  addEventListener('keydown', ({ key }) => key === 'Escape' && answer(standard));
}

function showPicker({ request, folder, name, places }) {
  // The last default reads `choose`, so `choose` has to be taken out before it. Saving offers a
  // new folder unless the request says otherwise.
  const { choose, several = false, filters = [], canMakeFolder = choose === 'save' } = request;
  // Stands in until `open` has its first reply, so that the functions below can read a view at any
  // time.
  let view = { path: folder, way: [], entries: [] };
  // `chosen` holds paths, while `at` is the row index where the keyboard stands and a Shift range
  // begins; -1 means no row yet.
  let chosen = new Set();
  let at = -1;
  let typed = '';
  let typedAt = 0;

  const way = make('nav', { className: 'way', ariaLabel: say('Folders above') });
  const side = make('nav', { className: 'places', ariaLabel: say('Places') });
  const list = make('div', {
    className: 'entries',
    tabIndex: 0,
    role: 'listbox',
    ariaMultiSelectable: several,
  });
  const problem = make('p', { className: 'problem', role: 'status' });
  const filter = make(
    'select',
    { ariaLabel: say('Kind of file'), onchange: draw },
    ...filters.map((one, value) => make('option', { value, textContent: one.name })),
  );
  const nameField = make('input', {
    className: 'name',
    value: name,
    ariaLabel: say('Name'),
    oninput: update,
    spellcheck: false,
  });
  const done = make('button', { className: 'main', onclick: finish });
  const newFolder = make('button', { textContent: say('New folder'), onclick: addFolder });

  document.body.append(
    make('header', {}, way, canMakeFolder && newFolder),
    make('div', { className: 'middle' }, side, list),
    problem,
    make(
      'footer',
      {},
      choose === 'save' ? nameField : make('span', { className: 'rest' }),
      filters.length > 1 && choose !== 'folder' && filter,
      make('button', { textContent: say('Cancel'), onclick: () => answer([]) }),
      done,
    ),
  );
  list.addEventListener('keydown', onKey);
  addEventListener('keydown', ({ key }) => key === 'Escape' && answer([]));
  nameField.addEventListener('keydown', ({ key }) => key === 'Enter' && finish());
  // Focus waits for the entries. For saving, only the part before the last ending is selected:
  // with "a.html", typing "plan" gives "plan.html".
  open(folder).then(() => {
    if (choose !== 'save') return list.focus();
    nameField.focus();
    nameField.setSelectionRange(0, name.replace(/\.[^.]*$/, '').length);
  });

  async function open(path) {
    view = await (await fetch(`${here}/folder?path=${encodeURIComponent(path)}`)).json();
    // Choice and position belong to the old folder's rows, so both go before `draw` uses them on
    // the new ones.
    chosen = new Set();
    at = -1;
    draw();
    list.scrollTop = 0;
  }

  // Decides what may be part of the answer, not what can be opened: folders can be entered
  // whatever is asked for.
  function canTake(entry) {
    if (entry.isFolder) return choose === 'folder' || choose === 'either';
    if (choose === 'folder') return false;
    // The select's value is an index into `filters`. Without filters the default "*" lets any file
    // through.
    const { extensions = ['*'] } = filters[filter.value || 0] ?? {};
    return extensions.includes('*') || extensions.some((end) => entry.name.toLowerCase().endsWith(`.${end}`));
  }

  function draw() {
    // Shows the last four steps only, so a deep folder keeps its nearest parents in the header.
    way.replaceChildren(
      ...view.way
        .slice(-4)
        .map((step) => make('button', { textContent: step.name, onclick: () => open(step.path) })),
    );
    side.replaceChildren(
      ...places.map((place) =>
        make('button', {
          textContent: place.name,
          ariaCurrent: place.path === view.path,
          onclick: () => open(place.path),
        }),
      ),
    );
    const rows = view.entries.map((entry, index) => {
      const row = make('div', { className: `entry ${entry.isFolder ? 'folder' : 'file'}`, role: 'option' });
      // Only fixed markup goes through `innerHTML`. The name is appended as text below, so a "<"
      // in it stays a character.
      row.innerHTML = entry.isFolder
        ? '<svg viewBox="0 0 18 18"><path d="M2 5V4a1 1 0 0 1 1-1h4l2 2h6a1 1 0 0 1 1 1v8a1 1 0 0 1-1 1H3a1 1 0 0 1-1-1z"/></svg>'
        : '<svg viewBox="0 0 18 18"><path d="M4 2h7l3 3v11H4zM11 2v3h3"/></svg>';
      row.append(entry.name);
      row.onclick = (event) => choosing(index, event);
      row.ondblclick = () => enter(entry);
      return row;
    });
    list.replaceChildren(
      ...(rows.length > 0
        ? rows
        : [make('div', { className: 'empty', textContent: view.problem ?? say('This folder is empty') })]),
    );
    // Has to follow the new rows, because `update` finds them by their place in the list.
    update();
  }

  function update() {
    view.entries.forEach((entry, index) => {
      const row = list.children[index];
      row.ariaSelected = chosen.has(entry.path);
      row.ariaDisabled = !entry.isFolder && !canTake(entry);
      row.classList.toggle('at', index === at);
    });
    // Also resets a button that says "Replace": once the name or the choice changes, `finish` has
    // to ask again.
    problem.textContent = '';
    // With nothing chosen, a request for a folder means the one being shown.
    const takesThisFolder = choose === 'folder' && chosen.size === 0;
    done.textContent =
      choose === 'save' ? say('Save') : takesThisFolder ? say('Choose this folder') : say('Choose');
    done.disabled = choose === 'save' ? nameField.value.trim() === '' : chosen.size === 0 && !takesThisFolder;
  }

  function choosing(index, { ctrlKey, metaKey, shiftKey }) {
    const entry = view.entries[index];
    if (choose === 'save' && !entry.isFolder) nameField.value = entry.name;
    const more = several && (ctrlKey || metaKey);
    // With Shift the range runs from `at`: standing on row 1 and clicking row 4 covers rows 1 to
    // 4. `at` stays where it is, so another Shift click stretches from the same row.
    const from = several && shiftKey && at >= 0 ? at : index;
    if (!more) chosen.clear();
    for (let i = Math.min(from, index); i <= Math.max(from, index); i++) {
      const { path } = view.entries[i];
      // A range passes over entries that can't be taken, such as files of another kind, without
      // ending there.
      if (!canTake(view.entries[i])) continue;
      if (more && chosen.has(path)) chosen.delete(path);
      else chosen.add(path);
    }
    if (!shiftKey) at = index;
    update();
    list.children[index].scrollIntoView({ block: 'nearest' });
  }

  function enter(entry) {
    if (entry.isFolder) open(entry.path);
    else if (choose === 'save') finish();
    else if (canTake(entry)) answer([entry.path]);
  }

  async function finish() {
    // Enter calls this without going through the button, so the disabled state must be checked
    // here too.
    if (done.disabled) return;
    if (choose !== 'save') return answer(chosen.size > 0 ? [...chosen] : [view.path]);
    const [end] = filters[filter.value || 0]?.extensions ?? ['*'];
    const typedName = nameField.value.trim();
    // The first ending of the chosen kind is added when the name has no dot: "plan" becomes
    // "plan.html", "plan.txt" stays.
    const wanted = end === '*' || typedName.includes('.') ? typedName : `${typedName}.${end}`;
    // Ignores case, because on many disks "A.html" and "a.html" are the same file.
    const there = view.entries.find((entry) => entry.name.toLowerCase() === wanted.toLowerCase());
    if (/[/\\]/.test(wanted) || there?.isFolder) {
      problem.textContent = say("This name can't be used.");
      return;
    }
    // The button's label is the memory of the warning: the first call changes it to "Replace", the
    // second finds it and goes on.
    if (there && done.textContent !== say('Replace')) {
      problem.textContent = say('There is a file with this name already.');
      done.textContent = say('Replace');
      return;
    }
    // The page can't ask for the system's separator, so it reads it from the path. Cutting a final
    // one makes "/" and "C:\" give "/a.html" and "C:\a.html", not a doubled separator.
    const slash = view.path.includes('\\') ? '\\' : '/';
    answer([view.path.replace(/[/\\]$/, '') + slash + wanted]);
  }

  function addFolder() {
    const field = make('input', {
      ariaLabel: say('Name of the new folder'),
      placeholder: say('Name of the new folder'),
    });
    newFolder.replaceWith(field);
    field.focus();
    const leave = () => {
      // Taking a focused field out of the page can fire blur, which would run `leave` a second
      // time.
      field.onblur = null;
      field.replaceWith(newFolder);
    };
    field.onblur = leave;
    field.onkeydown = async (event) => {
      if (event.key === 'Escape') {
        // Otherwise the window's own Escape listener would cancel the whole picker.
        event.stopPropagation();
        leave();
      }
      if (event.key !== 'Enter') return;
      const made = await send('folder', { parent: view.path, name: field.value });
      leave();
      if (made.path) await open(made.path);
      else problem.textContent = made.problem;
    };
  }

  function onKey(event) {
    const { key } = event;
    // The sum is clamped to the list below: PageDown from row 3 of 8 aims at 13 and lands on 7,
    // and the infinite steps reach the ends.
    const step = { ArrowDown: 1, ArrowUp: -1, PageDown: 10, PageUp: -10, Home: -Infinity, End: Infinity }[key];
    if (step !== undefined && view.entries.length > 0) {
      event.preventDefault();
      choosing(Math.max(0, Math.min(view.entries.length - 1, at + step)), event);
    } else if (key === 'Enter') {
      // When a folder is wanted, Enter takes the marked one; ArrowRight is the key that opens it.
      if (at >= 0 && view.entries[at].isFolder && choose !== 'folder') enter(view.entries[at]);
      else finish();
    } else if (key === 'ArrowRight' && view.entries[at]?.isFolder) {
      enter(view.entries[at]);
    } else if ((key === 'Backspace' || key === 'ArrowLeft') && view.way.length > 1) {
      // The last step of the way is this folder, so the one before it is the parent.
      open(view.way.at(-2).path);
    } else if (key.length === 1 && !event.ctrlKey && !event.metaKey) {
      // Keys less than 800 ms apart form one prefix, so "p" and "l" look for "pl"; after a longer
      // pause the search starts over.
      typed = event.timeStamp - typedAt < 800 ? typed + key : key;
      typedAt = event.timeStamp;
      const found = view.entries.findIndex((entry) => entry.name.toLowerCase().startsWith(typed.toLowerCase()));
      if (found >= 0) choosing(found, {});
    }
  }
}

/**
 * Sets properties, not attributes, hence `className` and `onclick`. Falsy children are dropped, so
 * callers can write `condition && element`.
 */
function make(tag, properties, ...children) {
  const element = Object.assign(document.createElement(tag), properties);
  element.append(...children.filter(Boolean));
  return element;
}
