import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { texts } from '../texts.ts';
import type { PageProblem } from './page_problem.ts';
import type { WebPageServices } from './web_page_services.ts';
import { bridge } from './wire.ts';

export interface WebPageConfig {
  readonly address: URL;
  /** Whether the service's own pages may request the session's token. */
  readonly givesToken?: boolean;
  /** Called when the page asks to open a link, which may lead to a page of the application. */
  readonly onLink: (link: string) => void;
  /** Called when the page asks to be closed, and by Back when nothing is open inside it. */
  readonly onClose?: () => void;
  /** Called when the page has changed what the person owns or wears. */
  readonly onChanged?: () => void;
}

const ANSWER_TIMEOUT_MS = 1000;
const ADVANCE_EVERY_MS = 500;
const MAX_GUESSED_PROGRESS = 90;

/**
 * A web page embedded in the application. The service's own pages exchange messages with it, see `bridge`. Of all
 * other pages it learns only that they have loaded.
 */
export class WebPage {
  private readonly scope = new Scope();
  private readonly progressHolder = new ValueHolder(0);
  private readonly titleHolder = new ValueHolder('');
  private readonly heightHolder = new ValueHolder<number | null>(null);
  private readonly answersHolder = new ValueHolder(false);
  private readonly problemHolder = new ValueHolder<PageProblem | null>(null);
  private readonly attemptHolder = new ValueHolder(1);
  private frame: HTMLIFrameElement | null = null;
  private heard = false;
  /** The calls that wait for the page's answer to Back, oldest first. */
  private readonly goingBack: ((stepped: boolean) => void)[] = [];

  /** The address, with the query parameters for the service's own pages. */
  readonly address: URL;
  /** The loading progress, from 0 to 100. */
  readonly progress: ReadonlySignal<number> = this.progressHolder;
  readonly title: ReadonlySignal<string> = this.titleHolder;
  /** The height of the page's whole content, if the page has reported it. */
  readonly height: ReadonlySignal<number | null> = this.heightHolder;
  /** Whether the page answers messages, as the service's own pages do. */
  readonly answers: ReadonlySignal<boolean> = this.answersHolder;
  readonly problem: ReadonlySignal<PageProblem | null> = this.problemHolder;
  /** Counts the attempts to load the page. Each gets a new frame. */
  readonly attempt: ReadonlySignal<number> = this.attemptHolder;

  constructor(
    private readonly config: WebPageConfig,
    private readonly services: WebPageServices,
  ) {
    this.address = services.completeAddress(config.address);
    // Not in `start`: a quick page can load and send messages before the view's first frame.
    addEventListener('message', (event) => this.receive(event), { signal: this.scope.signal });
  }

  start(): void {
    this.progressHolder.update((here) => Math.max(here, 1));
    this.scope.every(ADVANCE_EVERY_MS, () => this.advance());
    void this.lookForProblem();
  }

  release(): void {
    this.scope.release();
  }

  /** Loads the page again. */
  async retry(): Promise<void> {
    this.problemHolder.value = null;
    this.progressHolder.value = 1;
    this.attemptHolder.value++;
    await this.lookForProblem();
  }

  /** Called by the view with the page's frame. */
  readonly attach = (frame: HTMLIFrameElement | null): void => {
    this.frame = frame;
  };

  /** Called by the view whenever a page has loaded in the frame. Foreign pages do not answer `hello`. */
  readonly loaded = (): void => {
    this.progressHolder.value = 100;
    this.heard = false;
    this.tell('*', bridge.hello);
    this.scope.after(ANSWER_TIMEOUT_MS, () => {
      if (this.heard || this.problemHolder.peek()) return;
      const spoke = this.answersHolder.peek();
      this.titleHolder.value = texts.foreignPage;
      this.heightHolder.value = null;
      this.answersHolder.value = false;
      // An own page that no longer answers may have led to another page or to the browser's error page.
      if (spoke) void this.lookForProblem(['unreachable']);
    });
  };

  /**
   * Asks the page to close what is open inside it. Resolves to false when there was nothing to close, or no answer.
   * Steps through the page's own addresses are left to the browser's history.
   */
  stepBack(): Promise<boolean> {
    return new Promise((resolve) => {
      this.goingBack.push(resolve);
      this.scope.after(ANSWER_TIMEOUT_MS, () => resolve(false));
      this.tell('*', bridge.stepBack);
    });
  }

  close(): void {
    this.config.onClose?.();
  }

  private async lookForProblem(sought: readonly PageProblem[] = ['unreachable', 'refused']): Promise<void> {
    const problem = await this.services.findProblem(this.address, this.scope.signal);
    if (this.scope.released || this.heard || !problem || !sought.includes(problem)) return;
    this.problemHolder.value = problem;
    if (problem === 'unreachable') this.titleHolder.value = '';
  }

  private receive({ source, origin, data }: MessageEvent): void {
    if (!source || source !== this.frame?.contentWindow) return;
    // Checked for each message, because the frame may have moved to another page.
    if (!this.services.isOwn(origin) || typeof data !== 'string') return;
    const at = data.indexOf(bridge.separator);
    if (at >= 0) this.follow(data.slice(0, at), data.slice(at + bridge.separator.length), origin);
  }

  private follow(head: string, rest: string, origin: string): void {
    this.heard = true;
    this.answersHolder.value = true;
    switch (head) {
      case bridge.title:
        this.titleHolder.value = rest;
        break;
      case bridge.height:
        this.heightHolder.value = Math.max(0, Number(rest) || 0);
        break;
      case bridge.progress:
        this.followProgress(Math.min(Math.max(Number(rest) || 0, 0), 100));
        break;
      case bridge.steppedBack:
        this.goingBack.shift()?.(rest === '1');
        break;
      case bridge.open:
        this.config.onLink(rest);
        break;
      case bridge.changed:
        this.config.onChanged?.();
        break;
      case bridge.close:
        this.close();
        break;
      case bridge.session:
        this.tell(
          origin,
          bridge.session,
          JSON.stringify(this.config.givesToken ? this.services.present : null),
        );
        break;
      default:
        console.debug(`a web page sent the unknown message "${head}"`);
    }
  }

  /** Progress only falls when the frame moves to another page. */
  private followProgress(told: number): void {
    this.progressHolder.update((here) => (here === 100 ? told : Math.max(here, told)));
  }

  /** Moves the bar on, ever more slowly, because a frame does not report its progress. */
  private advance(): void {
    this.progressHolder.update((here) =>
      here < MAX_GUESSED_PROGRESS ? here + Math.ceil((MAX_GUESSED_PROGRESS - here) / 8) : here,
    );
  }

  /** Sends a message only to a page of this origin, because the frame may have moved to another page. */
  private tell(origin: string, head: string, rest = ''): void {
    this.frame?.contentWindow?.postMessage(head + bridge.separator + rest, origin);
  }
}
