/** The look of every page, small enough to be sent with each. */
export const STYLE = `
:root {
  color-scheme: dark;
  scrollbar-color: var(--line) transparent;
  --ground: #0e1016; --panel: #151822; --raised: #1d2130; --line: #2c3246;
  --text: #eceef5; --muted: #a5aec4; --faint: #7f89a3;
  --accent: #8b3dff; --accent-text: #fff; --accent-soft: #b98aff;
  --good: #4cd6a0; --waiting: #f2c14e; --bad: #ff7a7a; --info: #6cb8ff;
}
/* The assistant announces the creator's own colours and font on the root. */
:root[data-app-custom-colors='on'] {
  --ground: var(--qiv-custom-background); --panel: var(--qiv-custom-panel); --text: var(--qiv-custom-text);
  --accent: var(--qiv-custom-accent); --accent-text: var(--qiv-custom-accent-ink);
}
* { box-sizing: border-box; }
[hidden] { display: none !important; }
body { margin: 0; background: var(--ground); color: var(--text); font: 15px/1.5 var(--qiv-app-font, system-ui, sans-serif); }
main { max-width: 1200px; margin: 0 auto; padding: 24px 24px 48px; }
h1 { margin: 0 0 4px; font-size: 24px; font-weight: 600; line-height: 1.25; text-wrap: balance; }
h2 { margin: 0 0 8px; font-size: 18px; font-weight: 600; line-height: 1.3; }
h3 { margin: 16px 0 4px; font-size: 15px; font-weight: 600; }
p { margin: 0 0 12px; max-width: 70ch; }
a { color: var(--accent-soft); text-underline-offset: 3px; }
.muted { color: var(--muted); }
.note { color: var(--faint); font-size: 13px; }
.bar { display: flex; align-items: center; gap: 4px 20px; flex-wrap: wrap; padding: 12px max(24px, 50% - 576px); background: var(--panel); border-bottom: 1px solid var(--line); }
.bar strong { font-weight: 600; margin-right: 8px; }
.bar a { color: var(--muted); text-decoration: none; padding: 4px 0; }
.bar a:hover, .bar a[aria-current] { color: var(--text); }
.bar .who { margin-left: auto; }
.tabs { display: flex; flex-wrap: wrap; gap: 4px; margin: 16px 0; }
.tabs button { background: none; border-color: transparent; color: var(--muted); }
.tabs button[aria-current='true'] { background: var(--raised); color: var(--text); }
.panels { display: grid; grid-template-columns: 1fr 1fr; gap: 0 16px; }
.panels > div { min-width: 0; }
/* A column without a visible panel leaves its room to the other. */
.panels:not(:has(> :first-child > .panel:not([hidden]))), .panels:not(:has(> :last-child > .panel:not([hidden]))) { display: block; max-width: 760px; }
.panel { margin: 0 0 16px; padding: 20px; background: var(--panel); border-radius: 10px; }
.panel > :last-child, .panel form > :last-child, .panel :has(+ .status:empty:last-child) { margin-bottom: 0; }
.panel form + form, .panel ul + form { margin-top: 20px; }
.panel form + p, form > button + label { margin-top: 12px; }
.panel:has(> [hidden]:only-child) { display: none; }
.narrow { max-width: 560px; }
.narrow .panel { margin-top: 16px; }
@media (max-width: 899px) { .panels { display: block; } .bar .who { display: none; } }
label { display: grid; gap: 4px; margin: 0 0 12px; color: var(--muted); font-size: 13px; }
label.check { display: flex; align-items: center; gap: 8px; min-height: 24px; color: var(--text); font-size: 15px; }
input, select, textarea, button, .button { font: inherit; font-size: 15px; border-radius: 8px; }
input:not([type='checkbox']), select, textarea { width: 100%; min-height: 36px; padding: 6px 10px; background: var(--ground); color: var(--text); border: 1px solid #59627f; }
input:not([type='checkbox']), select { height: 36px; }
textarea { min-height: 84px; resize: vertical; }
input[type='checkbox'] { flex: none; width: 20px; height: 20px; margin: 0; }
@media (forced-colors: none) {
  input[type='checkbox'] { display: inline-grid; place-content: center; border: 1px solid #59627f; border-radius: 6px; appearance: none; background: var(--ground); cursor: pointer; }
  input[type='checkbox']:checked { border-color: var(--accent); background: var(--accent); }
  input[type='checkbox']:checked::before { width: 12px; height: 12px; clip-path: polygon(12% 48%, 0 62%, 38% 96%, 100% 20%, 86% 8%, 37% 70%); background: var(--accent-text); content: ''; }
}
button, .button { display: inline-flex; align-items: center; justify-content: center; min-height: 36px; padding: 6px 14px; border: 1px solid #59627f; background: transparent; color: var(--text); text-decoration: none; cursor: pointer; }
button:hover, .button:hover { background: var(--raised); }
button.primary, .button.primary { background: var(--accent); border-color: var(--accent); color: var(--accent-text); font-weight: 600; }
button.primary:hover, .button.primary:hover { filter: brightness(1.1); }
button:disabled { opacity: 0.5; cursor: default; }
:focus-visible { outline: 2px solid var(--accent-soft); outline-offset: 2px; }
.row { display: flex; flex-wrap: wrap; align-items: end; gap: 8px; margin: 0 0 12px; }
/* Keeps its place while lines come and go. */
#lines { height: 236px; margin: 16px 0 0; overflow: auto; }
ul[data-empty]:empty::before { content: attr(data-empty); color: var(--faint); font-size: 13px; }
.row label { margin: 0; }
.fields { display: grid; grid-template-columns: repeat(auto-fit, minmax(150px, 1fr)); gap: 0 12px; align-items: end; }
.status:empty { display: none; }
.status { margin: 8px 0 0; color: var(--muted); font-size: 13px; }
.status[data-tone='bad'] { color: var(--bad); }
.state::before { content: ''; display: inline-block; width: 9px; height: 9px; margin-right: 8px; border-radius: 50%; background: var(--faint); }
.state[data-tone='good']::before { background: var(--good); }
.state[data-tone='waiting']::before { background: var(--waiting); }
.state[data-tone='bad']::before { background: var(--bad); border-radius: 2px; }
.code { font-size: 32px; font-weight: 600; letter-spacing: 0.12em; font-variant-numeric: tabular-nums; }
ul.plain { margin: 0 0 12px; padding: 0; list-style: none; }
ul.plain li { display: flex; align-items: center; gap: 12px; padding: 8px 0; border-top: 1px solid var(--line); }
ul.plain li:first-child { border-top: 0; }
ul.plain li > :first-child { flex: 1; min-width: 0; overflow-wrap: anywhere; }
#arrived img { width: 128px; height: 72px; object-fit: contain; background: #000; border-radius: 4px; }
#arrived code { font-size: 15px; }
#arrived meter { width: 100%; height: 8px; }
table { width: 100%; border-collapse: collapse; font-size: 13px; font-variant-numeric: tabular-nums; }
th { text-align: left; color: var(--faint); font-weight: 400; }
th, td { padding: 6px 12px 6px 0; border-top: 1px solid var(--line); vertical-align: top; overflow-wrap: anywhere; }
td:first-child, td:last-child, th { white-space: nowrap; }
tr[data-tone='bad'] td:last-child { color: var(--bad); }
.qivServiceMessages p { padding: 12px 16px; background: var(--raised); border-radius: 8px; max-width: none; }
.foot { max-width: 1200px; margin: 0 auto; padding: 0 24px 24px; color: var(--faint); font-size: 13px; }
html:not(.qiv-desktop-embedded) .desktop-only { display: none; }
/* The window around the page has a heading and a sidebar of its own. */
.qiv-desktop-embedded :is(.bar, .tabs, main > h1) { display: none; }
.qiv-desktop-embedded :is(main, .foot) { max-width: 1328px; margin: 0; }
`
