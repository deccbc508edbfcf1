/** Runs before each test file of the pages, which share one page to save the time of making it. */
for (const { name } of [...document.documentElement.attributes]) document.documentElement.removeAttribute(name)
document.head.replaceChildren()
document.body.replaceWith(document.createElement('body'))
document.adoptedStyleSheets = []
localStorage.clear()
sessionStorage.clear()
