import { Component, createRef, type ReactNode } from "react";
import { endWithNextAct } from "@/renderer/kit/nextAct";

interface Passage {
  words: string;
  top: number;
}

/** What a text consists of, be it read or edited. */
function passagesIn(text: Element): Passage[] {
  return [...text.querySelectorAll("p, h1, h2, h3, h4, h5, h6, li, tr, pre")]
    .map((block) => ({
      // Where links are read, an arrow follows them behind a joiner.
      words: (block.textContent ?? "").replace(/[\s\u2060]/g, "").slice(0, 30),
      top: block.getBoundingClientRect().top,
    }))
    .filter(({ words }) => words !== "");
}

interface SteadyTextProps {
  isEditing: boolean;
  children: ReactNode;
}

interface Reading {
  screen: HTMLElement;
  seen: Passage[];
  height: number;
}

/** A text that stays where it is read when it is opened for editing, and when it is read again. */
export class SteadyText extends Component<SteadyTextProps> {
  private readonly frame = createRef<HTMLDivElement>();
  private held = new AbortController();

  override getSnapshotBeforeUpdate({ isEditing }: SteadyTextProps): Reading | null {
    const frame = this.frame.current;
    const screen = frame?.closest("main");
    // Whoever looks at the top sees the fields that are new there.
    if (!frame || !screen?.scrollTop || isEditing === this.props.isEditing) return null;
    const { top, height } = screen.getBoundingClientRect();
    const seen = passagesIn(frame).filter((passage) => passage.top > top + height / 4);
    return { screen, seen, height: frame.offsetHeight };
  }

  override componentDidUpdate(_props: unknown, _state: unknown, reading: Reading | null) {
    const frame = this.frame.current;
    const text = frame?.firstElementChild;
    if (!reading || !text) return;
    const { screen, seen, height } = reading;
    // The editor takes a moment to open.
    frame.style.minHeight = `${height}px`;
    // What stands above, such as diagrams, is only then drawn in its size.
    const sizes = new ResizeObserver(() => {
      const passages = passagesIn(text);
      if (passages.length === 0) return;
      frame.style.minHeight = "";
      for (const { words, top } of seen) {
        const passage = passages.find((passage) => passage.words === words);
        if (!passage) continue;
        screen.scrollTop += passage.top - top;
        break;
      }
    });
    sizes.observe(text);
    this.release();
    this.held = new AbortController();
    this.held.signal.addEventListener("abort", () => sizes.disconnect());
    endWithNextAct(this.release, this.held.signal);
  }

  override componentWillUnmount() {
    this.release();
  }

  private readonly release = () => this.held.abort();

  override render() {
    return (
      <div ref={this.frame}>
        <div>{this.props.children}</div>
      </div>
    );
  }
}
