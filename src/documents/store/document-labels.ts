/**
 * All texts of a document's panel, menu and controls, in the page's language. The components don't translate anything
 * themselves.
 */
import { lang } from "../../core/texts/index.ts";

/** Created for each panel, because the language may have changed */
export function documentLabels() {
  return {
    document: lang("[[Document =tedoc1]]"),
    untitled: lang("[[Untitled =tedoc2]]"),
    headline: lang("[[Headline =tedoc3]]"),
    write: lang("[[Write here =tedoc4]]"),
    undo: lang("[[Undo =tedoc5]]"),
    redo: lang("[[Redo =tedoc6]]"),
    download: lang("[[Download =tedoc7]]"),
    expand: lang("[[Full screen =tedoc8]]"),
    collapse: lang("[[Exit full screen =tedoc9]]"),
    changeIcon: lang("[[Choose an icon =tedica]]"),
    removeIcon: lang("[[Remove document icon =tedicr]]"),
    addSection: lang("[[Add a section =tedsad]]"),
    paragraph: lang("[[Text =tedspa]]"),
    heading: lang("[[Heading =tedshe]]"),
    subheading: lang("[[Subheading =tedssh]]"),
    quote: lang("[[Quote =tedsqu]]"),
    bullet: lang("[[List =tedsli]]"),
    numbered: lang("[[Numbered list =tedsnl]]"),
    checklist: lang("[[Checklist =tedscl]]"),
    bookmark: lang("[[Bookmark =tedsbo]]"),
    /** The checkbox of an item */
    listItem: lang("[[Done =tedsdo]]"),
    pending: lang("[[Saving =tedsav]]"),
    saving: lang("[[Saving =tedsav]]"),
    saved: lang("[[Saved =tedsvd]]"),
    failed: lang("[[Not saved. =tednsv]]"),
    revoked: lang("[[No longer shared =tednsh]]"),
    locked: lang("[[Reopen this document after encryption finishes. =tedlck]]"),
    retry: lang("[[Try again =tedret]]"),
    reload: lang("[[Reload =tedrel]]"),
    discard: lang("[[Discard changes =teddis]]"),
  };
}

export type DocumentLabels = Readonly<Record<keyof ReturnType<typeof documentLabels>, string>>;
