import ko from 'knockout';
import { REQUEST_TIMEOUT } from '#pelori/data/ServerDataProxy.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';

/** How far the list tree is with what it has been asked to show. */
type TreeState =
  /** It has still to tell what the chosen list holds. */
  | 'asked'
  /** It has still to show what is known here. */
  | 'behind'
  | 'inStep';

/** What the operator has changed in the list and hasn't saved yet. */
type Change =
  | 'none'
  /**
   * All of it was told without a click: the tree may only be on its way to what the list holds, or know of somebody else's
   * change before the page does.
   */
  | 'guessed'
  | 'certain';

/**
 * The equipment that is ticked for a list. The server knows what is saved. The station's list tree, where there is one,
 * shows it a little later and then tells what is ticked, by itself or because the operator has clicked:
 *
 *     the tree                        by itself                      after a click
 *     has shown what it was to show   may be the operator's change   is the operator's change
 *     has yet to show it              is believed                    is still about the ticks before, unless it is that
 *     else                            is believed                    is the operator's change
 *
 * The keyboard ticks without a click, and the page may hear a click only after the tree has told. "Else": nobody knows what
 * is to be shown, or the tree takes too long, or it shows something else, such as the first of many ticks.
 */
export class TickedEquipment {
  readonly tagNames = ko.observableArray<string>();
  /** The list tree ticks what is written here, and then tells the tag names. */
  readonly fullNames = ko.observableArray<string>();
  private readonly change = ko.observable<Change>('none');
  readonly isChanged = ko.pureComputed(() => this.change() !== 'none');
  private readonly tree = ko.observable<TreeState>('inStep');
  readonly isKnown = ko.pureComputed(() => this.tree() !== 'asked');
  /** What the server held when it was last heard of. */
  saved: readonly string[] | undefined;
  /** The operator has clicked in the tree since that was asked for something; it can tell several times what came of it. */
  isClicked = false;
  /** What the tree is to show. */
  private expected: readonly string[] | undefined;
  /** ms since 1970; later, the tree won't follow any more. */
  private followsUntil = 0;
  /** What the tree has told last; nothing where there is no tree. */
  private shown: readonly string[] | undefined;

  get hasTree(): boolean {
    return this.shown !== undefined;
  }

  /** Turns to what another list holds. */
  follow(content: readonly string[] | undefined): void {
    this.change('none');
    this.saved = undefined;
    this.expected = undefined;
    this.turnTree('asked');
    this.learn(content);
  }

  /**
   * Takes what the server says of the list. A tree tells it too, but only if it has to tick something anew.
   * @returns whether the tree has to show the list anew: somebody else has changed it
   */
  learn(content: readonly string[] | undefined): boolean {
    this.saved ??= content;
    if (this.change.peek() === 'guessed' && isSame(content ?? [], this.tagNames.peek())) this.change('none');
    if (!content || this.isChanged.peek()) return false;
    this.expected = content;
    if (!this.shown || isSame(content, this.shown)) this.settle(content);
    if (this.tree.peek() !== 'inStep' || isSame(content, this.tagNames.peek())) return false;
    this.turnTree('behind');
    return true;
  }

  /**
   * Ticks what the operator has chosen before, or nothing.
   * @param tagNames absent when only the tree can tell them
   * @param saved what the list holds on the server, as far as that is known
   */
  tick(
    tagNames: string[] | undefined,
    fullNames: string[],
    isChanged: boolean,
    saved?: readonly string[],
  ): void {
    this.change(isChanged ? 'certain' : 'none');
    if (tagNames) this.tagNames(tagNames);
    this.saved = saved;
    this.expected = tagNames;
    const isShown = !this.shown || isSame(this.shown, tagNames);
    this.turnTree(!tagNames ? 'asked' : isShown ? 'inStep' : 'behind');
    this.fullNames(fullNames);
  }

  /** Takes what the tree shows now: the operator's change, what it was asked for, or still the ticks before. */
  report(tagNames: string[]): 'change' | 'answer' | 'late' {
    const { isClicked, shown, expected } = this;
    this.shown = tagNames;
    const isFollowing =
      this.tree.peek() !== 'inStep' && expected !== undefined && Date.now() < this.followsUntil;
    if (isFollowing) this.isClicked = false;
    if (isClicked && isFollowing && !isSame(tagNames, expected)) return 'late';
    const hasFollowed = shown !== undefined && isSame(shown, expected);
    const isNews = !isFollowing && !isSame(tagNames, this.tagNames.peek());
    const isChange = isNews && (isClicked || hasFollowed);
    const isCertain = isClicked || this.change.peek() === 'certain';
    if (isChange) {
      this.expected = tagNames;
      this.change(isCertain ? 'certain' : isSame(tagNames, this.saved) ? 'none' : 'guessed');
    }
    this.settle(tagNames);
    // A guess leads to no other display.
    return isChange && isCertain ? 'change' : 'answer';
  }

  /** The operator saves what is ticked, so they have meant it. */
  confirmGuess(): void {
    if (this.isChanged.peek()) this.change('certain');
  }

  /** The server has made these the list's. */
  confirm(saved: readonly string[]): void {
    this.saved = saved;
    if (isSame(saved, this.tagNames.peek())) this.change('none');
  }

  private turnTree(state: TreeState): void {
    this.isClicked = false;
    this.followsUntil = Date.now() + REQUEST_TIMEOUT;
    this.tree(state);
  }

  private settle(tagNames: readonly string[]): void {
    this.tagNames([...tagNames]);
    if (!this.isChanged.peek()) this.saved = tagNames;
    this.tree('inStep');
  }
}

/** Whether two lists hold the same equipment. */
export function isSame(one: readonly string[] | undefined, other: readonly string[] | undefined): boolean {
  return isDeepEqual(one && [...one].sort(), other && [...other].sort());
}
