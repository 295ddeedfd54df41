/** What other pages put on the clipboard, in the forms that the editor reads. */
export function readForeignHtml(html: string) {
  if (html.includes("data-pm-slice")) return html;
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const box of body.querySelectorAll<HTMLInputElement>("li input[type=checkbox]")) {
    const item = box.closest("li") as HTMLLIElement;
    item.dataset.type = "taskItem";
    item.dataset.checked = String(box.checked);
    if (item.parentElement) item.parentElement.dataset.type = "taskList";
    box.remove();
  }
  // A cell has room for lines only.
  for (const block of body.querySelectorAll(
    ":is(td, th) :is(li, h1, h2, h3, h4, h5, h6, pre, blockquote)",
  )) {
    const line = document.createElement("p");
    line.append(...block.childNodes);
    block.replaceWith(line);
  }
  for (const list of body.querySelectorAll(":is(td, th) :is(ul, ol)"))
    list.replaceWith(...list.childNodes);
  return body.innerHTML;
}
