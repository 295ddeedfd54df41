// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { classifyAnchorNavigation, installExternalLinkInterceptor } from "./linkClicks";

const local = (path: string) => ({ kind: "local", path });
const external = (url: string) => ({ kind: "external", url });

test.each([
  ["", null],
  ["#/feed/abc", null],
  ["mailto:someone@example.com", null],
  ["javascript:alert(1)", null],
  ["  JavaScript:alert(1)", null],
  ["data:text/html,x", null],
  ["HTTPS://Example.com/A", external("HTTPS://Example.com/A")],
  ["//example.com/start.html", external("https://example.com/start.html")],
  ["/events/weekly", external("http://localhost:3000/events/weekly")],
  ["/docs/guide.md", external("http://localhost:3000/docs/guide.md")],
  ["/events?x=1", null],
  ["/feed/abc", null],
  ["/a.txt", null],
  ["/foo/bar.txt", local("/foo/bar.txt")],
  ["/Users/me/My%20report.pdf", local("/Users/me/My report.pdf")],
  ["/tmp/100%.log", local("/tmp/100%.log")],
  ["C:\\Reports\\q1.xlsx", local("C:\\Reports\\q1.xlsx")],
  ["\\\\server\\share\\plan.txt", local("\\\\server\\share\\plan.txt")],
  ["file:///C:/tmp/a%20b.txt", local("C:/tmp/a b.txt")],
  ["FILE:///home/ann/notes.txt", local("/home/ann/notes.txt")],
  ["notes.md", null],
])("without a workspace folder %j leads to %j", (href, navigation) => {
  expect(classifyAnchorNavigation(href, null)).toEqual(navigation);
});

test.each([
  ["/home/u/proj/", "./src/main.rs", "/home/u/proj/src/main.rs"],
  ["/home/u/proj/", "docs/../README.md", "/home/u/proj/README.md"],
  ["/home/u/proj", "../../etc/passwd", null],
  ["/home/u/proj", "a/%2e%2e/%2e%2e/x.txt", null],
  ["/home/u/proj", "notes.md?x=1", null],
  ["D:\\work", "docs/plan.txt", "D:\\work\\docs\\plan.txt"],
])("below %s the link %s names %s", (root, href, path) => {
  expect(classifyAnchorNavigation(href, root)).toEqual(path && local(path));
});

afterEach(() => {
  document.body.innerHTML = "";
});

test("only plain clicks on links that lead outside are taken", () => {
  const uninstall = installExternalLinkInterceptor();
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const seen = vi.fn();
  document.body.addEventListener("click", seen);

  function click(href: string, init: MouseEventInit = {}) {
    document.body.innerHTML = `<a href="${href}"><b>text</b></a>`;
    const event = new MouseEvent("click", { bubbles: true, cancelable: true, ...init });
    document.querySelector("b")?.dispatchEvent(event);
    return event.defaultPrevented;
  }

  expect(click("https://example.com/")).toBe(true);
  expect(open).toHaveBeenCalledWith("https://example.com/", "_blank", "noopener");
  expect(seen).not.toHaveBeenCalled();
  expect(click("https://example.com/", { ctrlKey: true })).toBe(false);
  expect(click("#/feed")).toBe(false);
  expect(click("")).toBe(true);
  expect(click("javascript:alert(1)", { ctrlKey: true })).toBe(true);
  expect(click("java&#10;script:alert(1)")).toBe(true);
  expect(click('" xlink:href="javascript:alert(1)')).toBe(true);
  document.body.setAttribute("data-leads-in-app", "");
  expect(click("/docs/guide")).toBe(false);
  expect(open).toHaveBeenCalledTimes(1);
  expect(click("/api/files/1")).toBe(true);
  document.body.removeAttribute("data-leads-in-app");
  uninstall();
});
