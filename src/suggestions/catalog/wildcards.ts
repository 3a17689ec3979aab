/**
 * Patterns for creating names of folders from a bookmark's own words: for "Kitchen Design", a folder "Kitchen Ideas"
 * may be useful. Each word has two patterns, one for the text before it and one for the text after it.
 */

/** "(*)" in the pattern matches words, which replace "$1" in a name. */
export interface FolderWildcardAssociation {
  readonly id: string;
  readonly pattern: string;
  /** Two names */
  readonly suggestions: readonly string[];
}

/**
 * The id, the word, the words that connect it to the following text, and the two names without "$1". Bookmarks store
 * the ids.
 */
const WORDS: readonly (readonly [string, string, string, string, string])[] = [
  ["management-workflows", "Management", "of|for", "Workflows", "Planning"],
  ["planning-projects", "Planning", "for|of", "Planning", "Projects"],
  ["development-projects", "Development", "of|for|with", "Projects", "Resources"],
  ["analysis-research", "Analysis", "of|for", "Research", "Notes"],
  ["design-inspiration", "Design", "for|of", "Inspiration", "Ideas"],
  ["training-practice", "Training", "", "Practice", "Resources"],
  ["research-notes", "Research", "on|about|into", "Research", "Notes"],
  ["strategy-planning", "Strategy", "for|of", "Planning", "Ideas"],
  ["guide-reference", "Guide", "to|for|on", "Reference", "Resources"],
  ["tutorial-learning", "Tutorial", "for|on|about", "Learning", "Practice"],
  ["notes-library", "Notes", "on|about|for", "Notes", "Library"],
  ["tips-reference", "Tips", "for|on|about", "Ideas", "Reference"],
  ["recipes-meals", "Recipes", "for|with", "Meals", "Ideas"],
  ["tools-resources", "Tools", "for|to", "Resources", "Setup"],
  ["templates-library", "Templates", "for|of", "Templates", "Library"],
  ["ideas-inspiration", "Ideas", "for|about|on", "Ideas", "Inspiration"],
  ["documentation-reference", "Documentation", "for|on|about", "Reference", "Notes"],
  ["reference-notes", "Reference", "for|on|to", "Reference", "Notes"],
  ["automation-scripts", "Automation", "of|for|with", "Scripts", "Workflows"],
  ["workflows-automation", "Workflows", "for|with|in", "Workflows", "Processes"],
  ["news-research", "News", "about|on|from", "News", "Research"],
  ["checklist-planning", "Checklist", "for|of", "Checklists", "Planning"],
  ["organization-processes", "Organization", "of|for", "Organization", "Processes"],
  ["maintenance-reference", "Maintenance", "of|for", "Checklists", "Reference"],
  ["reviews-research", "Reviews", "of|for", "Research", "Favorites"],
  ["examples-ideas", "Examples", "of|for", "Ideas", "Library"],
  ["collection-favorites", "Collection", "of|for", "Library", "Favorites"],
  ["projects-planning", "Projects", "for|with|in", "Projects", "Planning"],
  ["exercises-practice", "Exercises", "for|in|on", "Practice", "Library"],
  ["testing-checklists", "Testing", "of|for|with", "Checklists", "Processes"],
  ["troubleshooting-reference", "Troubleshooting", "", "Notes", "Reference"],
  ["installation-setup", "Installation", "of|for", "Setup", "Notes"],
  ["setup-reference", "Setup", "for|of", "Setup", "Reference"],
  ["inspiration-favorites", "Inspiration", "for|from", "Inspiration", "Favorites"],
  ["resources-library", "Resources", "for|on|about", "Resources", "Library"],
  ["courses-learning", "Courses", "on|in|about", "Learning", "Notes"],
];

/** First the patterns for the text before the word, then, in the same order, those for the text after it */
export const folderWildcardAssociations: readonly FolderWildcardAssociation[] = [
  ...WORDS.map(([id, word, , ...names]) => ({ id, pattern: `(*) ${word}`, suggestions: templates(names) })),
  ...WORDS.map(([id, word, joining, ...names]) => ({
    id: `${id}-prefix`,
    pattern: [word, ...(joining ? [`[${joining}]`] : []), "(*)"].join(" "),
    suggestions: templates(names),
  })),
];

function templates(names: readonly string[]): string[] {
  return names.map((name) => `$1 ${name}`);
}
