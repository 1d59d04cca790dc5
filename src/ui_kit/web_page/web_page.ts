import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { texts } from '../texts.ts';
import type { PageProblem } from './framing.ts';
import type { WebPageServices } from './web_page_services.ts';
import { bridge } from './wire.ts';

export interface WebPageConfig {
  readonly address: URL;
  /** Own pages may ask for the session's token. */
  readonly givesToken?: boolean;
  /** The page asks to open a link, perhaps one of the application's own. */
  readonly onLink: (link: string) => void;
  readonly onClose?: () => void;
  /** The page has changed what the person owns or wears. */
  readonly onChanged?: () => void;
}

const ANSWER_MS = 1000;
const CREEP_EVERY_MS = 500;
const CREEPS_UP_TO = 90;

/**
 * A web page inside the application. The service's own pages tell of themselves over the bridge, and may
 * ask for things; of every other page no more is known than that it has come.
 */
export class WebPage {
  private readonly scope = new Scope();
  private readonly loadProgress = new ValueHolder(0);
  private readonly pageTitle = new ValueHolder('');
  private readonly contentHeight = new ValueHolder<number | null>(null);
  private readonly speaks = new ValueHolder(false);
  private readonly found = new ValueHolder<PageProblem | null>(null);
  private readonly attempts = new ValueHolder(1);
  private frame: HTMLIFrameElement | null = null;
  private heard = false;
  /** Who waits for the page's answer to Back, in the order in which it is asked. */
  private readonly goingBack: ((stepped: boolean) => void)[] = [];

  /** With what own pages are told. */
  readonly address: URL;
  /** From 0 to 100. */
  readonly progress: ReadonlySignal<number> = this.loadProgress;
  readonly title: ReadonlySignal<string> = this.pageTitle;
  /** Of the page's whole content, when it tells. */
  readonly height: ReadonlySignal<number | null> = this.contentHeight;
  /** It is one of the service's own, which can be asked. */
  readonly answers: ReadonlySignal<boolean> = this.speaks;
  readonly problem: ReadonlySignal<PageProblem | null> = this.found;
  /** Each is a frame of its own. */
  readonly attempt: ReadonlySignal<number> = this.attempts;

  constructor(
    private readonly config: WebPageConfig,
    private readonly services: WebPageServices,
  ) {
    this.address = services.completeAddress(config.address);
    // Not at the start: a quick page speaks, and has come, before the view's first frame.
    addEventListener('message', (event) => this.receive(event), { signal: this.scope.signal });
  }

  start(): void {
    this.loadProgress.update((here) => Math.max(here, 1));
    this.scope.every(CREEP_EVERY_MS, () => this.creep());
    void this.lookForProblem();
  }

  release(): void {
    this.scope.release();
  }

  /** Once more from the beginning. */
  async retry(): Promise<void> {
    this.found.value = null;
    this.loadProgress.value = 1;
    this.attempts.value++;
    await this.lookForProblem();
  }

  /** For the view: where the page is. */
  readonly attach = (frame: HTMLIFrameElement | null): void => {
    this.frame = frame;
  };

  /** For the view: a page has come, the first one or a next one. Foreign ones do not answer. */
  readonly loaded = (): void => {
    this.loadProgress.value = 100;
    this.heard = false;
    this.tell('*', bridge.hello);
    this.scope.after(ANSWER_MS, () => {
      if (this.heard || this.found.peek()) return;
      const spoke = this.speaks.peek();
      this.pageTitle.value = texts.foreignPage;
      this.contentHeight.value = null;
      this.speaks.value = false;
      // The page may have led to another one, or to the browser's own error.
      if (spoke) void this.lookForProblem(['unreachable']);
    });
  };

  /**
   * Closes what is open inside the page; false when there was nothing, or no answer. Only the page knows: it
   * may have opened something this very moment. Addresses gone through there are the browser's to go back.
   */
  stepBack(): Promise<boolean> {
    return new Promise((resolve) => {
      this.goingBack.push(resolve);
      this.scope.after(ANSWER_MS, () => resolve(false));
      this.tell('*', bridge.stepBack);
    });
  }

  private async lookForProblem(sought: readonly PageProblem[] = ['unreachable', 'refused']): Promise<void> {
    const problem = await this.services.findProblem(this.address, this.scope.signal);
    if (this.scope.released || this.heard || !problem || !sought.includes(problem)) return;
    this.found.value = problem;
    if (problem === 'unreachable') this.pageTitle.value = '';
  }

  private receive({ source, origin, data }: MessageEvent): void {
    if (!source || source !== this.frame?.contentWindow) return;
    // Asked for each message: the frame may have gone to another page since the last one.
    if (!this.services.isOwn(origin) || typeof data !== 'string') return;
    const at = data.indexOf(bridge.separator);
    if (at >= 0) this.follow(data.slice(0, at), data.slice(at + bridge.separator.length), origin);
  }

  private follow(head: string, rest: string, origin: string): void {
    this.heard = true;
    this.speaks.value = true;
    switch (head) {
      case bridge.title:
        this.pageTitle.value = rest;
        break;
      case bridge.height:
        this.contentHeight.value = Math.max(0, Number(rest) || 0);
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
        this.config.onClose?.();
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

  /** It only falls when the page that was here goes. */
  private followProgress(told: number): void {
    this.loadProgress.update((here) => (here === 100 ? told : Math.max(here, told)));
  }

  /** A frame does not tell how far a page has come. The bar goes on all the same, ever more slowly. */
  private creep(): void {
    this.loadProgress.update((here) =>
      here < CREEPS_UP_TO ? here + Math.ceil((CREEPS_UP_TO - here) / 8) : here,
    );
  }

  /** Only a page of this origin gets it: another one may have come into the frame meanwhile. */
  private tell(origin: string, head: string, rest = ''): void {
    this.frame?.contentWindow?.postMessage(head + bridge.separator + rest, origin);
  }
}
