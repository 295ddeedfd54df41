// A new window begins with a page of this extension that never arrives. Any page that does would
// show for a moment, and a blank one leaves the keyboard in the invisible address field.
self.addEventListener("fetch", (event) => event.respondWith(new Promise(() => {})));

// Besides, the host runs its calls of `chrome.windows` and `chrome.tabs` in this worker.
