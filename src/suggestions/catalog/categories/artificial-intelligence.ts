/** Artificial intelligence. `category-lines.ts` describes the format. */
export const artificialIntelligence = `
artificial-intelligence: Artificial Intelligence
  AI, Generative AI, Machine Intelligence
  hugging face, tensorflow, openai, anthropic, deepmind, mistral ai, nvidia ai, scikit learn, artificial general intelligence
  huggingface.co, openai.com, anthropic.com, deepmind.google, mistral.ai
  generative ai, machine learning, mlops, vector databases, language models, computer vision, robotics, data science, neural networks, deep learning, foundation models, natural language processing
chatbots: Chatbots
  AI Chatbots, Conversational AI, Chatbot Builders
  chatgpt, claude ai, google gemini, character ai
  chatgpt.com, claude.ai, gemini.google.com, character.ai
  artificial intelligence, ai assistants, language models, prompt engineering, customer support, dialogue design, chat widget, conversation flow
ai-assistants: AI Assistants
  AI Helpers, Virtual Assistants, Voice Assistants
  microsoft copilot, google assistant, amazon alexa, perplexity ai
  perplexity.ai, copilot.microsoft.com, poe.com
  artificial intelligence, chatbots, ai agents, ai writing tools, productivity, smart home and iot, personal assistant, assistant skills
ai-agents: AI Agents
  Autonomous Agents, Agentic AI, AI Agent Frameworks
  langgraph, autogpt, crewai, model context protocol
  crewai.com, modelcontextprotocol.io
  artificial intelligence, ai assistants, language models, automation, retrieval-augmented generation, tool calling, multi-agent systems, agent memory
ai-image-generation: AI Image Generation
  AI Art, Text to Image, AI Image Generators
  midjourney, stable diffusion, dreamstudio, comfyui
  midjourney.com, civitai.com, leonardo.ai, stability.ai
  artificial intelligence, ai video generation, digital art, image editing, illustration, prompt engineering, diffusion models, image prompts
ai-video-generation: AI Video Generation
  AI Video, Text to Video, AI Video Generators
  runway gen, openai sora, synthesia, heygen
  runwayml.com, synthesia.io, heygen.com
  artificial intelligence, ai image generation, video editing, animation, ai audio generation, video marketing, talking avatars, generated clips
ai-audio-generation: AI Audio Generation
  AI Music, AI Voices, Text to Speech
  elevenlabs, suno ai, udio, voice cloning
  elevenlabs.io, suno.com, udio.com
  artificial intelligence, speech recognition, ai video generation, music production, ai image generation, voice acting, synthetic speech, generated songs
ai-coding-assistants: AI Coding Assistants
  AI Pair Programming, AI Code Generation, AI Programming Tools
  github copilot, cursor editor, claude code, codeium
  cursor.com, codeium.com, tabnine.com
  artificial intelligence, developer tools, code editors, code review, software development, ai agents, code completion, vibe coding
language-models: Language Models
  LLMs, Large Language Models, Local LLMs
  ollama, llama cpp, lmstudio, openrouter
  ollama.com, openrouter.ai, lmstudio.ai
  artificial intelligence, prompt engineering, retrieval-augmented generation, machine learning, chatbots, context window, fine-tuning, tokenizer
retrieval-augmented-generation: Retrieval-Augmented Generation
  RAG, RAG Systems, Vector Search
  langchain, llamaindex, pinecone vector, chromadb
  langchain.com, llamaindex.ai, pinecone.io, weaviate.io
  language models, ai agents, search engines, knowledge graphs, vector databases, embeddings, document chunking, semantic retrieval
prompt-engineering: Prompt Engineering
  Prompting, AI Prompts, Prompt Library
  prompt generator, chatgpt prompts, midjourney prompts, prompt templates
  promptingguide.ai, learnprompting.org, promptbase.com
  language models, chatbots, ai image generation, ai writing tools, system prompt, few-shot examples, chain of thought
machine-learning: Machine Learning
  ML Models, Deep Learning, Neural Networks
  pytorch, keras, xgboost, kaggle competition
  pytorch.org, kaggle.com, tensorflow.org, scikit-learn.org
  artificial intelligence, data science, computer vision, statistics, python, mlops, training data, gradient descent
computer-vision: Computer Vision
  Image Recognition, Object Detection, Machine Vision
  opencv, yolo object detection, roboflow, mediapipe
  opencv.org, roboflow.com, ultralytics.com
  machine learning, robotics, cameras, image editing, artificial intelligence, face recognition, image segmentation, optical character recognition
speech-recognition: Speech Recognition
  Speech to Text, Audio Transcription, Dictation Software
  openai whisper, otter ai, deepgram, assemblyai
  otter.ai, deepgram.com, rev.com
  artificial intelligence, ai audio generation, meeting notes, language models, translation, voice commands, audio transcripts, speaker diarization
ai-writing-tools: AI Writing Tools
  AI Writing, AI Text Generators, Writing Assistants
  jasper ai, grammarly, quillbot, deepl write
  grammarly.com, quillbot.com, jasper.ai, languagetool.org
  artificial intelligence, copywriting, grammar, chatbots, content marketing, prompt engineering, paraphrasing, text rewriting
ai-safety: AI Safety
  AI Alignment, AI Ethics, Responsible AI
  ai act, alignment forum, ai regulation, existential risk
  alignmentforum.org, safe.ai, artificialintelligenceact.eu
  artificial intelligence, ai research, language models, ethics, data protection law, interpretability, model red teaming, superintelligence
ai-research: AI Research
  Machine Learning Papers, Deep Learning Research, AI Papers
  neurips, papers with code, iclr, icml
  paperswithcode.com, openreview.net, distill.pub
  artificial intelligence, machine learning, research papers, ai safety, computer vision, model benchmarks, preprints, ablation study
`;
