/** Design. `category-lines.ts` describes the format. */
export const design = `
graphic-design: Graphic Design
  Visual Design, Graphic Designers, Print Design
  canva, adobe indesign, affinity designer, aiga, poster design, freepik
  canva.com, aiga.org, freepik.com, page-online.de, graphiste.com
  typography, logos, illustration, branding, vector graphics, layout, flyer, brochure
ui-design: UI Design
  User Interface Design, Interface Design, UI Kits
  material design, ui kit, user interface, mobbin, dark mode, human interface guidelines
  mobbin.com, m3.material.io, uidesigndaily.com, collectui.com
  ux design, design systems, figma, web design, icons, buttons and menus, screen layout, app screens
ux-design: UX Design
  User Experience, User Experience Design, Interaction Design
  nielsen norman group, laws of ux, user journey, interaction design foundation
  nngroup.com, lawsofux.com, interaction-design.org, uxdesign.cc, ux-republic.com
  ux research, ui design, wireframes and prototypes, product design, web accessibility, user flow, information architecture, heuristics
ux-research: UX Research
  User Research, Usability Testing, User Interviews
  usability test, card sorting, user testing, maze usability, dovetail research, tree testing
  usertesting.com, maze.co, dovetail.com, optimalworkshop.com
  ux design, surveys, market research, product management, psychology, participants, research findings, empathy map
design-systems: Design Systems
  Component Libraries, Design Tokens, Pattern Libraries
  storybook components, atomic design, carbon design, radix ui
  storybook.js.org, designsystemsrepo.com, atomicdesign.bradfrost.com, carbondesignsystem.com
  ui design, figma, frontend development, web accessibility, technical documentation, reusable components, style guide, theming
web-design: Web Design
  Website Design, Web Designers, Responsive Design
  awwwards, css zen garden, landing page design, smashing magazine
  awwwards.com, smashingmagazine.com, siteinspire.com, alsacreations.com, onepagelove.com
  frontend development, ui design, website builders and cms, typography, color palettes, site layout, navigation menu, hero image
typography: Typography
  Typesetting, Type Design, Lettering
  font pairing, typewolf, kerning, practical typography, typeface, serif
  typewolf.com, practicaltypography.com, typografie.info, ilovetypography.com
  fonts, graphic design, calligraphy, logos, web design, line spacing, letterforms, readability
fonts: Fonts
  Free Fonts, Webfonts, Font Downloads
  google fonts, dafont, font squirrel, variable fonts, fontawesome, font finder
  fonts.google.com, dafont.com, fontsquirrel.com, myfonts.com, fontshare.com
  typography, graphic design, web design, icons, software licensing, handwriting style, font family, font license
color-palettes: Color Palettes
  Color Schemes, Color Theory, Color Pickers
  coolors, color palette generator, pantone, hex color, colour palette, colorhunt
  coolors.co, color.adobe.com, colorhunt.co, pantone.com, paletton.com
  graphic design, web design, painting, home decor, web accessibility, complementary colors, shades and tints, gradients
icons: Icons
  Icon Sets, Icon Libraries, SVG Icons
  flaticon, heroicons, noun project, font awesome, iconfinder, lucide icons
  flaticon.com, thenounproject.com, fontawesome.com, icons8.com, heroicons.com
  ui design, vector graphics, logos, fonts, design systems, pictograms, line icons, favicon
logos: Logos
  Logo Design, Logo Makers, Brand Logos
  looka, worldvectorlogo, brandmark, logobook
  looka.com, worldvectorlogo.com, logobook.com, logopedia.fandom.com
  branding, graphic design, vector graphics, typography, icons, wordmark, monogram, emblem
illustration: Illustration
  Book Illustration, Illustrators, Character Design
  procreate illustration, undraw, adobe illustrator, editorial illustration, spot illustration, folio art
  undraw.co, storyset.com, theispot.com, illustratoren-organisation.de
  drawing, digital art, vector graphics, children's books, graphic design, picture book, line art, visual style
vector-graphics: Vector Graphics
  SVG, Vector Art, Vector Images
  inkscape, svg editor, vecteezy, bezier curve, svgomg, coreldraw
  inkscape.org, vecteezy.com, svgrepo.com, coreldraw.com
  icons, logos, illustration, graphic design, cad, paths and nodes, scalable artwork, trace bitmap
stock-photos: Stock Photos
  Stock Images, Free Images, Image Libraries
  unsplash, shutterstock, pexels, pixabay, getty images, istock, adobe stock
  unsplash.com, pexels.com, pixabay.com, shutterstock.com, gettyimages.com
  photography, graphic design, blogs, intellectual property, image editing, royalty-free, stock footage, picture license
design-inspiration: Design Inspiration
  Design Ideas, Creative Inspiration, Moodboards
  dribbble, behance, designspiration, savee
  dribbble.com, designspiration.com, savee.it, muz.li, etapes.com
  graphic design, web design, ui design, art, home decor, creative ideas, showcase, reference images
figma: Figma
  Figma Plugins, Figma Templates, Figma Tutorials
  figma auto layout, figma community, figma variables, penpot
  figma.com, penpot.app, sketch.com
  ui design, design systems, wireframes and prototypes, online whiteboards, ux design, frames and components, design handoff, prototyping
image-editing: Image Editing
  Image Editors, Photoshop, Background Removal
  adobe photoshop, gimp, photopea, removebg, affinity photo, paint net, upscale image
  photopea.com, gimp.org, remove.bg, pixlr.com, krita.org
  photo editing, graphic design, ai image generation, digital art, screenshots, layers and masks, resize pictures, cut out
motion-design: Motion Design
  Motion Graphics, Kinetic Typography, Title Sequences
  after effects, lottie animation, cavalry motion, rive animation, motionographer, school of motion
  motionographer.com, lottiefiles.com, schoolofmotion.com, artofthetitle.com, rive.app
  animation, video editing, graphic design, illustration, 3d modeling, keyframes, easing, animated logo
animation: Animation
  Animated Films, Stop Motion, Animation Techniques
  toon boom, rotoscoping, walk cycle, opentoonz
  toonboom.com, animationmagazine.net, opentoonz.github.io, stopmotionstudio.com, annecyfestival.com
  motion design, cartoons, 3d modeling, anime, film making, frame by frame, storyboard, character rig
3d-modeling: 3D Modeling
  3D Models, 3D Design, 3D Rendering
  maya autodesk, zbrush, sketchfab, turbosquid, cinema 4d, substance painter
  sketchfab.com, turbosquid.com, maxon.net, cgtrader.com
  blender, cad, 3d printing, game development, animation, polygon mesh, sculpting tools, textures
blender: Blender
  Blender 3D, Blender Tutorials, Blender Add-ons
  blender donut, geometry nodes, blender guru, eevee cycles
  blender.org, blenderartists.org, blenderguru.com, blendermarket.com
  3d modeling, animation, game development, open source, motion design, sculpt mode, material shader, render engine
cad: CAD
  Computer-Aided Design, CAD Software, CAD Drawings
  autocad, solidworks, fusion 360, freecad, sketchup, onshape, openscad
  autodesk.com, solidworks.com, freecad.org, onshape.com, sketchup.com
  3d modeling, mechanical engineering, architecture, 3d printing, industrial design, technical drawing, assembly, parametric model
product-design: Product Design
  Product Designers, Design Process, Physical Products
  design thinking, ideo, double diamond, core77
  core77.com, ideo.com, designboom.com, ideou.com
  industrial design, ux design, product management, wireframes and prototypes, patents, user needs, concept sketches, form and function
industrial-design: Industrial Design
  Industrial Designers, Furniture Design, Design Classics
  dieter rams, braun design, bauhaus design, red dot award, yanko design, vitra museum
  yankodesign.com, red-dot.org, vitra.com, ifdesign.com, bauhaus-dessau.de
  product design, furniture, manufacturing, cad, 3d modeling, design history, consumer products, surface finish
wireframes-prototypes: Wireframes and Prototypes
  Wireframes, Prototyping, Mockups
  balsamiq, wireframe kit, axure, clickable prototype, mockup generator, framer prototype
  balsamiq.com, axure.com, framer.com, mockplus.com
  ui design, ux design, figma, product design, web design, low-fidelity sketch, screen flow, paper prototype
pixel-art: Pixel Art
  Pixel Graphics, Sprites, 8-Bit Art
  aseprite, lospec, sprite sheet, piskel, pixel art maker, pixilart
  aseprite.org, lospec.com, piskelapp.com, pixilart.com
  game development, retro games, digital art, animation, indie games, tile set, limited palette, dithering
`;
