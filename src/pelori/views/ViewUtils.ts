/*
 * Chooses the text that names a point and builds a document's title from it.
 */
import { StringTable } from '#pelori/page/StringTable.ts';

type Text = string | null | undefined;

export class ViewUtils {
  static getPointName(pointName: string, pointLabel?: Text): string;
  static getPointName(pointName: Text, pointLabel?: Text): Text;
  static getPointName(pointName: Text, pointLabel?: Text): Text {
    // A label of blanks counts as none, but one that is used keeps its outer spaces.
    return pointLabel?.trim() ? pointLabel : pointName;
  }

  static formatDocumentTitle(pointName: Text, pointLabel?: Text, viewLabel?: Text): string {
    // An empty name falls through to the general title, too.
    const title = ViewUtils.getPointName(pointName, pointLabel) || StringTable.translateString('title');
    return viewLabel ? `${title}: ${viewLabel}` : `${title}`;
  }
}
