/** Getting things done. `category-lines.ts` describes the format. */
export const gettingThingsDone = `
productivity: Productivity
  Organization, Workflows, Personal Productivity
  dovenix, getting things done, productivity apps, lifehacker, eisenhower matrix
  lifehacker.com, asianefficiency.com
  time management, task managers and to-do lists, note taking, deep work, automation, goal setting, routines, priorities, personal system
project-management: Project Management
  Project Planning, Project Management Software, Gantt Charts
  jira, asana, trello, clickup, basecamp, microsoft project, openproject
  atlassian.com, asana.com, trello.com, clickup.com, openproject.org
  agile and scrum, team collaboration, task managers and to-do lists, management, time tracking, milestones, work breakdown, project scope
task-managers-to-do-lists: Task Managers and To-Do Lists
  Todo Lists, Task Management, Task Lists
  todoist, ticktick, omnifocus, microsoft todo, google tasks, vikunja
  todoist.com, ticktick.com, omnigroup.com, to-do.live.com
  productivity, project management, habit tracking, calendars, time management, reminders, due dates, checklists
note-taking: Note Taking
  Notes Apps, Digital Notes, Taking Notes
  evernote, obsidian notes, onenote, google keep, notion template, joplin notes
  evernote.com, obsidian.md, onenote.com, notion.so, joplinapp.org
  knowledge management, meeting notes, journaling, mind maps, study tips, handwritten notes, markdown, linked notes
knowledge-management: Knowledge Management
  Second Brain, Personal Knowledge Management, Team Wikis
  zettelkasten, logseq, roam research, confluence wiki
  zettelkasten.de, logseq.com, roamresearch.com, fortelabs.com, mediawiki.org
  note taking, technical documentation, knowledge graphs, productivity, bookmark managers, team wiki, knowledge base, information architecture
habit-tracking: Habit Tracking
  Good Habits, Habit Trackers, Daily Routines
  atomic habits, habitica, streaks app, loop habit tracker
  habitica.com, jamesclear.com, habitify.me
  goal setting, journaling, task managers and to-do lists, health, fitness, habit streak, behavior change, accountability
time-tracking: Time Tracking
  Timesheets, Time Trackers, Work Hours
  toggl, clockify, harvest time tracking, rescuetime, activitywatch, kimai
  toggl.com, clockify.me, getharvest.com, kimai.org
  invoicing, freelancing, time management, payroll, project management, billable hours, overtime, working time record
time-management: Time Management
  Time Blocking, Managing Time, Daily Planning
  eisenhower method, time blocking planner, day planner, weekly planner
  eisenhower.me, sunsama.com, akiflow.com
  productivity, calendars, pomodoro technique, deep work, time tracking, day plan, procrastination, setting priorities
pomodoro-technique: Pomodoro Technique
  Pomodoro, Pomodoro Timers, Focus Timers
  pomofocus, forest focus app, tomato timer
  pomofocus.io, forestapp.cc, pomodorotechnique.com
  time management, deep work, study tips, productivity, work intervals, short breaks, countdown, focus sessions
deep-work: Deep Work
  Focused Work, Concentration Tips
  cal newport, flow state, freedom app blocker, focus music
  calnewport.com, freedom.to, brain.fm
  pomodoro technique, time management, productivity, minimalism, mindfulness, distraction-free, attention span, uninterrupted hours
goal-setting: Goal Setting
  Personal Goals, Life Goals, OKRs
  smart goals, vision board, okr template, new year resolutions
  whatmatters.com, mindtools.com, weekdone.com
  habit tracking, strategy, productivity, career development, journaling, key results, motivation, life planning
journaling: Journaling
  Keeping a Diary, Bullet Journals, Journal Prompts
  day one journal, morning pages, gratitude journal, journaling prompts
  bulletjournal.com, dayoneapp.com, penzu.com
  note taking, mindfulness, creative writing, mental health, habit tracking, daily reflection, diary entries, self-discovery
meeting-notes: Meeting Notes
  Meeting Minutes, Meeting Agendas, Meeting Summaries
  fireflies ai, fathom notetaker, minutes template, meeting agenda template
  fireflies.ai, fathom.video, tldv.io, hypercontext.com
  note taking, video calls, team collaboration, speech recognition, management, action items, decisions taken, attendees
remote-work: Remote Work
  Working From Home, Distributed Teams, Hybrid Work
  weworkremotely, remote jobs, work from home, remote first
  weworkremotely.com, remoteok.com, remote.co, flexjobs.com
  home office, video calls, digital nomads, team collaboration, job search, asynchronous work, time zones, virtual team
home-office: Home Office
  Home Office Setup, Desk Setup, Workspace Design
  standing desk, ergonomic chair, herman miller, desk setup tour
  hermanmiller.com, flexispot.de, autonomous.ai, steelcase.com
  remote work, furniture, keyboards, monitors, lighting, desk accessories, ergonomics, cable organizer
team-collaboration: Team Collaboration
  Teamwork, Collaboration Tools, Workplace Communication
  slack workspace, microsoft teams channel, mattermost, monday board, wekan, rocket chat
  slack.com, mattermost.com, monday.com, rocket.chat
  project management, messaging and chat, online whiteboards, remote work, meeting notes, shared workspace, team channels, feedback culture
automation: Automation
  Workflow Automation, Task Automation, Automated Workflows
  zapier, ifttt, n8n, make scenario, apple shortcuts, autohotkey
  zapier.com, ifttt.com, n8n.io, autohotkey.com
  productivity, low-code and no-code, api integrations, ai agents, smart home and iot, triggers and actions, repetitive tasks, robotic process automation
agile-scrum: Agile and Scrum
  Scrum, Agile Methods, Kanban
  scrum master, kanban board, sprint retrospective, agile manifesto, safe framework, user stories
  scrum.org, agilemanifesto.org, scrumguides.org, retromat.org
  project management, product management, software development, team collaboration, sprint planning, backlog, daily standup, story points
decision-making: Decision Making
  Making Decisions, Mental Models, Decision Tools
  decision matrix, farnam street, cognitive bias list, pros and cons list
  fs.blog, thedecisionlab.com, clearerthinking.org
  critical thinking, strategy, psychology, management, leadership, trade-offs, risk assessment, second-order effects
`;
