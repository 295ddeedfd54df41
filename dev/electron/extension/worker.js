// Stays empty: the host runs its calls of `chrome.windows` and `chrome.tabs` in this worker.
